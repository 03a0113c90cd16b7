/**
 * The products that the trades sell their work through. Each bill sets their price, so the till doesn't offer them
 * until the shop gives them one.
 */
export const SERVICE_SKUS = [
  'LAUNDRY-SVC',
  'REPAIR-LABOUR',
  'APPT-SERVICE',
  'RTW-PREORDER',
  'ATL-BESPOKE',
  'ATL-ALTERATION',
  'ATL-SURCHARGE',
  'ATL-STORAGE',
  'ATL-DELIVERY',
] as const;

export function isServiceSku(sku: string | null): boolean {
  return SERVICE_SKUS.some((own) => own === sku);
}

export type ServiceSku = (typeof SERVICE_SKUS)[number];
