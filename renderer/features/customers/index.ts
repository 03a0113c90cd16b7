export { MarketingConsent } from './MarketingConsent.tsx';
