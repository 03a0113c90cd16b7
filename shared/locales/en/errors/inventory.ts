export const errorsInventory = {
  'errors.units.not_for_product':
    '{product} is not counted in that unit. Add it in Units & conversions first.',
  'errors.units.same_as_stock': '{unit} is already the unit {product} is stocked in.',
  'errors.units.bad_factor': 'Say how many {stock} one {unit} holds: a number above nought.',
  'errors.units.twice': '{unit} is listed twice for {product}.',
  'errors.units.needs_decimals':
    '{stock} has to allow parts (like 0.5) for {unit} to work, as one {unit} is not a whole number of {stock}.',
  'errors.units.no_stock_unit': 'Give {product} its own unit first; conversions are counted from it.',
  'errors.inventory.warehouses_hold_stock':
    'Stock is still held in {places}. Move it to each branch’s main warehouse before switching warehouses off.',
  'errors.inventory.warehouses_in_transit':
    'Stock is still on its way between warehouses ({count}). Receive it before switching warehouses off.',
} as const;
