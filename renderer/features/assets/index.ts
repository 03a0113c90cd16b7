/** How a machine, a vehicle or another fixed asset is paid, for the ledger and for the register of equipment. */

export { PAID_BY_BANK, useAssetPayment } from './useAssetPayment.tsx';
