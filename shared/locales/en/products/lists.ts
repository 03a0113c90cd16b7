/**
 * Holds the English texts of the screens for categories, units, brands and customer groups. Titles
 * have a key per kind, while shared texts pick their wording by {kind}, where other stands for the
 * group. The exception is delete.in_use, whose other branch speaks of a brand: groups have
 * delete.in_use_group, which counts customers instead of products. There the plural sits inside
 * the select, so kind unit with count 1 gives “1 product is measured in this unit. It stays,
 * without a unit.” Count 0 would read “0 products are…”, which is what delete.unused avoids. A new
 * kind without its own branch falls into other.
 */
export const productLists = {
  'products.lists.category.title': 'Categories',
  'products.lists.category.description': 'What you sell, grouped the way the shop thinks about it.',
  'products.lists.category.empty':
    'Categories group what you sell, and they are what the till’s side rail and most reports are arranged by.',
  'products.lists.unit.title': 'Units',
  'products.lists.unit.description':
    'What things are measured in. The short form is what the till prints on a tile.',
  'products.lists.unit.empty': 'A unit is how something is sold: by the kilogram, the bottle, the pack.',
  'products.lists.brand.title': 'Brands',
  'products.lists.brand.description':
    'Who made it. Optional, and only shown where the shop has asked for it.',
  'products.lists.brand.empty':
    'Brands are optional. Turn them on under Settings → Point of sale to group by them.',
  'products.lists.group.title': 'Customer groups',
  'products.lists.group.description':
    'Staff, wholesale, VIP: people you treat differently, said once rather than per customer.',
  'products.lists.group.empty':
    'A group can have its own prices, its own promotions and coupons, and gift cards only its members can spend.',
  'products.lists.add':
    '{kind, select, category {Add a category} unit {Add a unit} brand {Add a brand} other {Add a group}}',
  'products.lists.edit_label': 'Edit {name}',
  'products.lists.delete_label': 'Delete {name}',
  'products.lists.empty_title':
    '{kind, select, category {No categories yet} unit {No units yet} brand {No brands yet} other {No groups yet}}',
  'products.lists.column.name': 'Name',
  'products.lists.field.purpose': 'What it is for',
  'products.lists.field.purpose_placeholder': 'Trade customers who buy by the case',
  'products.lists.delete.in_use_group':
    '{count, plural, one {# customer is in this group and stays, without a group.} other {# customers are in this group and stay, without a group.}} Its promotions are switched off, and its gift cards are no longer tied to it.',
  'products.lists.column.customers': 'Customers',
  'products.lists.column.products': 'Products',
  'products.lists.column.actions': 'Actions',
  'products.lists.parts_allowed': 'Can be sold in parts',
  'products.lists.field.new':
    '{kind, select, category {Name of the category} unit {Name of the unit} brand {Name of the brand} other {Name of the group}}',
  'products.lists.field.name_placeholder':
    '{kind, select, category {Drinks, bread, hair care…} unit {Kilogram, bottle, pack…} brand {Who made it} other {Staff, wholesale, VIP…}}',
  'products.lists.field.short_form': 'Short form',
  'products.lists.field.short_form_hint': 'As it stands behind a quantity. Made from the name when empty.',
  'products.lists.field.short_form_placeholder': 'kg, btl, pk…',
  'products.lists.field.decimals': 'Can be sold in parts',
  'products.lists.field.decimals_hint': 'Half a kilogram, 2.5 metres.',
  'products.lists.field.colour': 'Colour',
  'products.lists.field.colour_label':
    '{kind, select, category {Colour of the category} unit {Colour of the unit} brand {Colour of the brand} other {Colour of the group}}',
  'products.lists.delete.title': 'Delete “{name}”?',
  'products.lists.delete.in_use':
    '{kind, select, category {{count, plural, one {# product is in this category. It stays, without a category.} other {# products are in this category. They stay, without a category.}}} unit {{count, plural, one {# product is measured in this unit. It stays, without a unit.} other {# products are measured in this unit. They stay, without a unit.}}} other {{count, plural, one {# product carries this brand. It stays, without a brand.} other {# products carry this brand. They stay, without a brand.}}}}',
  'products.lists.delete.unused':
    '{kind, select, category {No product is in this category.} unit {No product is measured in this unit.} brand {No product carries this brand.} other {Nobody is in this group.}}',
  'products.lists.toast.added':
    '{kind, select, category {Category added} unit {Unit added} brand {Brand added} other {Group added}}',
  'products.lists.toast.updated':
    '{kind, select, category {Category updated} unit {Unit updated} brand {Brand updated} other {Group updated}}',
  'products.lists.toast.deleted':
    '{kind, select, category {Category deleted} unit {Unit deleted} brand {Brand deleted} other {Group deleted}}',
  'products.lists.toast.delete_failed': 'Could not delete',
  'products.lists.colour.none': 'No colour',
  'products.lists.colour.custom': 'Another colour',
  'products.lists.colour.red': 'Red',
  'products.lists.colour.orange': 'Orange',
  'products.lists.colour.amber': 'Amber',
  'products.lists.colour.yellow': 'Yellow',
  'products.lists.colour.lime': 'Lime',
  'products.lists.colour.green': 'Green',
  'products.lists.colour.teal': 'Teal',
  'products.lists.colour.cyan': 'Cyan',
  'products.lists.colour.blue': 'Blue',
  'products.lists.colour.indigo': 'Indigo',
  'products.lists.colour.violet': 'Violet',
  'products.lists.colour.pink': 'Pink',
  'products.lists.colour.brown': 'Brown',
  'products.lists.colour.slate': 'Slate',
} as const;
