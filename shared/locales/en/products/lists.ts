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
