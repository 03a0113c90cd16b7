/** The production texts for a business that is no fashion house. What is not here is read from "fashion.". */
export const tradesMaking = {
  'trades.making.batch_status.cutting': 'Preparing',
  'trades.making.batch_status.sewing': 'Assembling',
  'trades.making.production.description':
    'Batches from raw materials to the shelf, and what each piece costs.',
  'trades.making.production.empty_message': 'Plan a batch to make a product.',
  'trades.making.production.col.style': 'Product',
  'trades.making.production.which_style': 'Which product?',
  'trades.making.production.size_run': 'Size range',
  'trades.making.production.materials_note':
    'The materials come from the product’s bill of materials, and leave the store when work starts.',
  'trades.making.production.cut_by': 'Started by',
  'trades.making.production.cut_by_name': 'issued to {name}',
  'trades.making.production.start_cutting': 'Start work',
  'trades.making.production.no_materials':
    'This product has no bill of materials. Issue what the batch needs by hand.',
  'trades.making.production.record_waste': 'Material was wasted',
  'trades.making.production.whose_offcuts': 'Whose waste',
  'trades.making.production.whoever_cut': 'Whoever it was issued to',
  'trades.making.production.no_bills_message':
    'A bill says what one piece of a product takes, and works out its cost and price.',
  'trades.making.production.style_it_makes': 'The product it makes',
  'trades.making.production.find_style': 'Find a product…',
  'trades.making.production.is_sub_assembly': 'A sub-assembly that goes into other products',
  'trades.making.production.house_setting': 'Empty: the business’s setting',
  'trades.making.production.by_style': 'By product',
  'trades.making.production.nothing_cut': 'No material has been used yet',
  'trades.making.production.nothing_cut_message':
    'Once a batch is started, the material it used is compared with the plan here.',
  'trades.making.materials.empty_message': 'Add the raw materials and packaging that you work with.',
  'trades.making.materials.name_placeholder': 'Sugar',
  'trades.making.material_type.fabric': 'Raw material',
  'trades.making.rtw.description': 'Products by season, pre-orders, stock with partners and the lookbook.',
  'trades.making.rtw.empty_message': 'Group your products by season, and plan when their prices come down.',
  'trades.making.rtw.name_placeholder': 'Festive season',
  'trades.making.rtw.styles': 'Products',
  'trades.making.rtw.no_styles': 'No products in this collection yet.',
  'trades.making.rtw.add_style': 'Add a product',
  'trades.making.rtw.find_style': 'Find a product',
  'trades.making.rtw.style_code': 'Product code',
  'trades.making.rtw.no_preorders_message':
    'Take one when a customer wants a product that is not on the shelf.',
} as const;
