import type { ServiceContext } from '../../../context.ts';

export type House = {
  ctx: ServiceContext;
  /** A price in naira as a price in the shop's currency, in minor units. */
  money(naira: number): number;
  /** The same for somebody's monthly pay. */
  salary(naira: number): number;
  methods: { cash: number; card: number };
};

/** The moment at this hour, by the computer's clock, so many days from now. */
export function dayAt(days: number, hour = 17): string {
  const moment = new Date();
  moment.setDate(moment.getDate() + days);
  moment.setHours(hour, 0, 0, 0);
  return moment.toISOString();
}

/** A local phone number that ends in `serial`. */
export function phoneNumber(prefix: string, serial: number): string {
  return prefix + String(serial).padStart(11 - prefix.length, '0');
}
