/*
 * Stocks the fashion house with cloth, trims and two composite parts made from them. Suppliers
 * come first, then the fabrics and trims that name them, and last the composites, whose parts
 * lists need the ids of both. The ids are returned in one object under the keys of the tables, so
 * other seeding steps can ask for a material by key. Position in a table decides supplier, rack,
 * roll number and SKU, so moving a row changes these.
 */
import type { MaterialKind } from '../../../../shared/fashion/production.ts';
import { ensureCategory, saveProduct } from '../../catalogue/saveProduct.ts';
import { saveMaterial } from '../../materials/materials.ts';
import { receiveRoll } from '../../materials/rolls.ts';
import { saveBom } from '../../production/boms.ts';
import { saveSupplier } from '../../purchasing/suppliers.ts';
import { knownContact } from '../known.ts';
import { type House, phoneNumber } from './house.ts';

/**
 * The order matters: the first two supply the fabrics in turn, and the third supplies all the
 * trims.
 */
const SUPPLIERS = [
  { name: 'Weavers Row Textiles', contact_person: 'Alhaja Kudi' },
  { name: 'Northgate Fabrics', contact_person: 'Bashir Lawal' },
  { name: 'Pin & Thimble Notions', contact_person: 'Nneka Obi' },
];

// biome-ignore format: a table
const FABRICS = {
  ivoryLace: ['Swiss voile lace', 'Ivory', 18_000, 52],
  wineLace: ['Swiss voile lace', 'Wine', 18_000, 52],
  frenchLace: ['French lace', 'Champagne', 25_000, 50],
  cordLace: ['Cord lace', 'Gold', 15_000, 50],
  coralAsoOke: ['Aso-oke', 'Coral', 12_000, 36],
  emeraldAsoOke: ['Aso-oke', 'Emerald', 12_000, 36],
  blueWaxPrint: ['Ankara wax print', 'Royal blue', 3500, 46],
  orangeWaxPrint: ['Ankara wax print', 'Orange swirl', 3500, 46],
  navySuiting: ['Cashmere wool suiting', 'Navy', 22_000, 58],
  charcoalSuiting: ['Italian wool suiting', 'Charcoal', 20_000, 58],
  blueBrocade: ['Guinea brocade', 'Sky blue', 6000, 60],
  creamBrocade: ['Guinea brocade', 'Cream', 6000, 60],
  satin: ['Satin duchess', 'White', 9000, 56],
  chiffon: ['Chiffon', 'Blush', 4500, 56],
  linen: ['Linen', 'Sand', 7000, 56],
  poplin: ['Cotton poplin', 'White', 3000, 58],
} satisfies Record<string, [name: string, colour: string, cost: number, width: number]>;

// biome-ignore format: a table
const TRIMS = {
  polyesterLining: ['Polyester lining', 'lining', 1200, 200],
  satinLining: ['Satin lining', 'lining', 1800, 120],
  interfacing: ['Fusible interfacing', 'interlining', 900, 150],
  thread: ['Thread cone (assorted)', 'trim', 800, 60],
  buttons: ['Buttons, horn (dozen)', 'trim', 2500, 40],
  zips: ['Invisible zip 22in', 'trim', 300, 200],
  hooks: ['Hook and eye (card)', 'trim', 150, 300],
  stones: ['Swarovski stones (gross)', 'embellishment', 15_000, 12],
  beads: ['Seed beads (500g)', 'embellishment', 4000, 20],
  sequins: ['Sequins (pack)', 'embellishment', 1500, 4],
  labels: ['Woven labels (roll)', 'packaging', 6000, 10],
  bags: ['Garment bags', 'packaging', 700, 150],
  tags: ['Hang tags (100)', 'packaging', 2000, 20],
  tissue: ['Tissue paper (ream)', 'packaging', 1500, 15],
} satisfies Record<string, [name: string, kind: MaterialKind, cost: number, stock: number]>;

/**
 * Taken from the table, so a misspelt fabric key fails the type check.
 */
export type Fabric = keyof typeof FABRICS;
/** The id of each material. */
export type Materials = ReturnType<typeof seedMaterials>;

/**
 * Creates a record for each row and keeps its id under the row's key. The rows are handled in the
 * order they are written, which gives `position` its meaning.
 */
function createEach<Key extends string, Row>(
  rows: Record<Key, Row>,
  create: (row: Row, position: number) => number,
) {
  const ids = Object.entries<Row>(rows).map(([key, row], position) => [key, create(row, position)]);
  return Object.fromEntries(ids) as Record<Key, number>;
}

export function seedMaterials({ ctx, money }: House) {
  const suppliers = SUPPLIERS.map((supplier, position) => {
    const contact = { ...supplier, phone: phoneNumber('0807555', position + 1) };
    // Suppliers can outlast a reset of the catalogue, so one that is already known is used again.
    return knownContact(ctx, 'suppliers', contact) ?? saveSupplier(ctx, contact);
  });

  const fabrics = createEach(FABRICS, ([name, colour, cost, fabric_width], position) => {
    const supplier_id = suppliers[position % 2];
    const cost_price = money(cost);
    const product_id = saveMaterial(ctx, {
      name: `${name} ${colour}`,
      material_kind: 'fabric',
      colour,
      fabric_width,
      cost_price,
      reorder_level: 10,
      supplier_id,
    });
    // What the two rolls of a fabric share. Racks run from A to D and start over, so the fifth
    // fabric is on Rack A again.
    const roll = { product_id, supplier_id, location: `Rack ${'ABCD'[position % 4]}` };
    // Two roll numbers are set aside for each fabric: the first has R-1001 and R-1002, the second
    // starts at R-1003. Cord lace, at position 3, gets a short first roll of 6.
    receiveRoll(ctx, {
      ...roll,
      roll_no: `R-${1001 + 2 * position}`,
      quantity: position === 3 ? 6 : 25,
      cost_price,
    });
    // Every third fabric has a second roll, bought at a price 5% higher: lace at 18,000 naira
    // costs 18,900 here. The same cloth is then in stock at two costs.
    if (position % 3 === 0)
      receiveRoll(ctx, {
        ...roll,
        roll_no: `R-${1002 + 2 * position}`,
        quantity: 30,
        cost_price: money(cost * 1.05),
      });
    return product_id;
  });

  // Trims are counted as plain stock, not by the roll, so their quantity is given as opening
  // stock. Sequins start with 4 against a reorder level of 5, which puts them below it from the
  // beginning.
  const trims = createEach(TRIMS, ([name, material_kind, cost, opening_stock], position) =>
    saveMaterial(ctx, {
      name,
      material_kind,
      sku: `TRM-${String(position + 1).padStart(3, '0')}`,
      cost_price: money(cost),
      reorder_level: material_kind === 'embellishment' ? 5 : 20,
      supplier_id: suppliers[2],
      by_roll: false,
      opening_stock,
    }),
  );

  // Saves a part that the workshop makes itself, together with its parts list, and returns the
  // product's id. The cost is given, not added up from the components: the panel's materials come
  // to 2000 + 3000 + 4500 = 9500 naira, with 8000 for labour, against a stated 20,000.
  function composite(
    {
      cost,
      labour,
      ...product
    }: { name: string; cost: number; labour: number; reorder_level: number; opening_stock: number },
    components: [id: number, quantity: number][],
  ): number {
    const category_id = ensureCategory(ctx, 'Composite materials');
    // The selling price is zero because the part goes into garments and has no price of its own.
    const product_id = saveProduct(ctx, {
      ...product,
      category_id,
      cost_price: money(cost),
      selling_price: 0,
    });
    // The parts list refers to the product, so it can only be saved after it. Labour is a single
    // rate for the embellishment stage.
    saveBom(ctx, {
      product_id,
      is_composite: true,
      items: components.map(([component_product_id, quantity]) => ({ component_product_id, quantity })),
      labour: [{ stage: 'embellishment', rate: money(labour) }],
    });
    return product_id;
  }

  // The composites sit beside the fabrics and trims, so an order can use a beaded panel just like
  // a length of cloth. Keys must differ across the tables, or a later one would replace an earlier
  // id.
  return {
    ...fabrics,
    ...trims,
    bodicePanel: composite(
      { name: 'Beaded bodice panel', cost: 20_000, labour: 8000, reorder_level: 1, opening_stock: 3 },
      [
        [trims.beads, 0.5],
        [trims.stones, 0.2],
        [fabrics.satin, 0.5],
      ],
    ),
    yoke: composite(
      { name: 'Embroidered agbada yoke', cost: 9000, labour: 5000, reorder_level: 2, opening_stock: 10 },
      [
        [trims.thread, 1],
        [fabrics.blueBrocade, 0.5],
      ],
    ),
  };
}
