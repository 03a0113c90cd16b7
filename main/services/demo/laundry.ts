/*
 * Loads the sample laundry price list through the price list's own save functions. Amounts are in
 * hundredths of the currency unit, so 500 stands for 5.00 until `cents` converts it.
 */
import type { ServiceContext } from '../../context.ts';
import { saveGarment, saveService } from '../laundry/priceList.ts';
import type { Cents } from './seeds/seedSet.ts';

const SERVICES = [
  { name: 'Wash & Fold', price: 500, turnaround_hours: 24 },
  { name: 'Wash & Iron', price: 800, turnaround_hours: 48 },
  { name: 'Dry Clean', price: 1500, turnaround_hours: 72 },
  { name: 'Iron Only', price: 300, turnaround_hours: 24 },
  { name: 'Express Wash', price: 1200, turnaround_hours: 6 },
  { name: 'Bulk Wash (per kg)', price: 900, turnaround_hours: 48, unit: 'kg' },
];

/**
 * Garments are saved by name alone; the prices belong to the services above.
 */
const GARMENTS = [
  'Shirt',
  'Trousers',
  'Suit (2pc)',
  'Dress',
  'Bedsheet',
  'Duvet',
  'Curtain',
  'Jacket',
  'Agbada',
  'Skirt',
];

export function seedLaundry(ctx: ServiceContext, cents: Cents): void {
  for (const service of SERVICES) saveService(ctx, { ...service, price: cents(service.price) });
  for (const name of GARMENTS) saveGarment(ctx, { name });
}
