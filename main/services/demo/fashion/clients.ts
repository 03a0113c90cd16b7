/*
 * Creates the fashion house's clients, each with a measurement profile and one recorded set of
 * measurements. A client's position in the list decides the tier, source, template, phone number
 * and sizes, so each loading gives the same people the same details. The pairs of customer and
 * measurement ids come back in list order, for the orders to use.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { notFound } from '../../../errors.ts';
import { saveProfile } from '../../atelier/measurements/profiles.ts';
import type { MeasurementTemplate } from '../../atelier/measurements/records.ts';
import { listTemplates } from '../../atelier/measurements/templates.ts';
import { recordMeasurements } from '../../atelier/measurements/versions.ts';
import { saveCustomer } from '../../customers/customers.ts';
import { knownContact } from '../known.ts';
import { dayAt, type House, phoneNumber } from './house.ts';

export type MeasuredClient = { customer_id: number; measurement_version_id: number };

const CLIENTS: [name: string, gender: 'female' | 'male', birthday?: string, anniversary?: string][] = [
  ['Adaeze Okonkwo', 'female', '1994-01-06'],
  ['Babajide Akande', 'male', '1968-02-17', '1996-11-23'],
  ['Chioma Nwosu', 'female', '1991-03-12'],
  ['Damilola Ajayi', 'female', '1987-04-21', '2015-08-08'],
  ['Efosa Igbinedo', 'male'],
  ['Fatima Garba', 'female', '1996-05-30'],
  ['Gbenga Oyelaran', 'male', '1979-06-14'],
  ['Hauwa Danladi', 'female'],
  ['Ibrahim Waziri', 'male', '1983-07-09'],
  ['Jumoke Alabi', 'female', '1993-08-25'],
  ['Kelechi Umeh', 'male'],
  ['Lanre Shonubi', 'male', '1990-09-18'],
  ['Mayowa Fashina', 'male'],
  ['Nkiru Ezeani', 'female', '1989-10-03', '2018-04-14'],
  ['Obinna Okonkwo', 'male'],
  ['Precious Etim', 'female', '1998-11-11'],
  ['Rukayat Salami', 'female'],
  ['Segun Adeyinka', 'male'],
  ['Temi Balogun', 'female', '1992-12-28'],
  ['Zainab Kolo', 'female'],
];

const SOURCES = ['Instagram', 'Referral', 'Walk-in', 'WhatsApp'];
/**
 * These must match the names of templates in the database; a name that is not found stops the
 * loading.
 */
const TEMPLATES = { female: ['Iro & Buba', 'Gown'], male: ['Suit', 'Agbada'] };
const TASTES = { female: 'Fitted, bold colours, off-shoulder', male: 'Classic cuts, muted tones' };

/** Twenty measured clients. Every sixth was measured so long ago that it is time to do it again. */
export function seedClients({ ctx }: House): MeasuredClient[] {
  const templates = listTemplates(ctx);
  return CLIENTS.map(([name, gender, birthday, anniversary], position) => {
    const phone = phoneNumber('0805555', position + 1);
    // Unlike the loader of ordinary customers, this passes a known id on to `saveCustomer`, so the
    // details below are saved for that customer too.
    const known = knownContact(ctx, 'customers', { name, phone });
    const customer_id = saveCustomer(ctx, {
      id: known,
      name,
      phone,
      whatsapp: phone,
      email: `${name.split(' ')[0]?.toLowerCase()}@example.com`,
      gender,
      birthday,
      anniversary,
      tier: position % 5 === 0 ? 'vip' : 'standard',
      source: SOURCES[position % SOURCES.length],
      style_preferences: TASTES[gender],
    });
    // Alternates by position in the whole list, not within a gender: the first client, a woman,
    // gets Iro & Buba, and the second, a man, gets Agbada.
    const template = templates.find((one) => one.name === TEMPLATES[gender][position % 2]);
    if (!template) throw notFound(msg('errors.missing.measurement_template'));
    // The profile is saved while the argument is built, since the measurements need its id. The
    // offset runs from -2 to 2 and shifts with client and field, so that neighbours differ.
    const version = recordMeasurements(ctx, {
      profile_id: saveProfile(ctx, { customer_id, label: 'Self', template_id: template.id }),
      unit: 'in',
      values: template.fields.map((field, place) => ({
        field_code: field.code,
        value: inches(field, ((position + place) % 5) - 2),
      })),
      measured_at: position % 6 === 0 ? dayAt(-240) : null,
    });
    return { customer_id, measurement_version_id: version.id };
  });
}

/** Near the middle of the field's range, to half an inch. */
function inches({ min, max }: MeasurementTemplate['fields'][number], offset: number): number {
  // A field without both limits has no middle, so it gets a fixed 20. Otherwise, 30 to 40 with
  // offset 1 gives 72 / 2 = 36.
  if (min === null || max === null) return 20;
  return Math.round(min + max + 2 * offset) / 2;
}
