/** What the production, materials and workers screens share. */

export { CostSheet, marginText, priceText } from './CostSheet.tsx';
export { SignedPercent } from './SignedPercent.tsx';
export { useIsFashionHouse, useMakingT } from './useMakingT.ts';
