/** What the trades call their work on a sale. The sale keeps it in English; the till and receipts say it again. */
export const posWorkLines = {
  'pos.work_line.deposit_on': 'Deposit on {number}',
  'pos.work_line.repair': 'Repair {number}',
  'pos.work_line.bespoke': 'Bespoke order {number}',
  'pos.work_line.alteration': 'Alteration {number}',
  'pos.work_line.laundry': 'Laundry ticket {number}',
  'pos.work_line.preorder': 'Pre-order {number}',
  'pos.work_line.prescription': 'Prescription {number}',
  'pos.work_line.membership': '{plan} membership',
  'pos.work_line.express': 'Express service',
  'pos.work_line.pickup': 'Collection from customer',
  'pos.work_line.delivery': 'Delivery to customer',
  'pos.work_line.rush_surcharge': 'Rush surcharge',
  'pos.work_line.express_surcharge': 'Express surcharge',
  'pos.work_line.delivery_fee': 'Delivery',
  'pos.work_line.labour': 'Labour — {number}',
  'pos.work_line.storage': 'Storage fee',
} as const;
