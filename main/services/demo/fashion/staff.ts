/*
 * Hires the sample staff and sets the piece rates, then returns the user ids by job for the other
 * fashion seeds. Each `hire` call looks for an existing user first, so running it again reuses the
 * people already there. The piece rates are saved on every run, even when nobody new is hired.
 */
import { randomInt } from 'node:crypto';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { saveUser } from '../../users/people.ts';
import { savePieceRate } from '../../workforce/pieceRates.ts';
import { saveProfile } from '../../workforce/workers.ts';
import { type House, phoneNumber } from './house.ts';

type Pay = Pick<
  ChannelData<'workforce.saveProfile'>,
  'pay_model' | 'monthly_salary' | 'commission_rate' | 'is_apprentice' | 'stipend'
>;
export type Staff = ReturnType<typeof seedStaff>;

/**
 * Sewing appears twice: a general rate of 4000, and 9000 for an Agbada.
 */
const PIECE_RATES = [
  { stage: 'cutting', rate: 1500 },
  { stage: 'sewing', rate: 4000 },
  { stage: 'embellishment', rate: 6000 },
  { stage: 'finishing', rate: 1000 },
  { stage: 'sewing', garment_type: 'Agbada', rate: 9000 },
];

export function seedStaff({ ctx, money, salary }: House) {
  let position = 0;
  function hire(full_name: string, name: string, role: string, pay: Pay): number {
    const username = `${name}.demo`;
    // The counter moves on before the lookup, so a person keeps the same number whether or not
    // those listed earlier already exist. Reordering the calls below would shift the numbers.
    const phone = phoneNumber('0809555', position++);
    const known = ctx.db
      .prepare<{ id: number }>('SELECT id FROM users WHERE username = ? AND deleted_at IS NULL')
      .get(username);
    // Someone already there is returned untouched: neither the user nor the pay profile is saved
    // again.
    if (known) return known.id;
    const user_id = saveUser(ctx, {
      username,
      full_name,
      // Kept nowhere: a known PIN would open every shop that loaded the sample data. The owner sets one when needed.
      pin: String(randomInt(10_000_000, 100_000_000)),
      role_codes: [role],
      phone,
    });
    // `pay` is spread last so that it can override the defaults; the sales rep's commission of 5
    // replaces the 0.
    saveProfile(ctx, { user_id, start_date: '2025-02-01', max_open_tasks: 6, commission_rate: 0, ...pay });
    return user_id;
  }

  const byPiece = { pay_model: 'piece_rate' } as const;
  const staff = {
    designer: hire('Folake Designer', 'folake', 'creative_director', {
      pay_model: 'salary',
      monthly_salary: salary(350_000),
    }),
    cutter: hire('Sani Cutter', 'sani', 'cutter', byPiece),
    firstTailor: hire('Emeka Tailor', 'emeka', 'tailor', byPiece),
    secondTailor: hire('Halima Tailor', 'halima', 'tailor', {
      pay_model: 'mixed',
      monthly_salary: salary(80_000),
    }),
    beader: hire('Ronke Beader', 'ronke', 'embroiderer', byPiece),
    finisher: hire('Uche Finisher', 'uche', 'finisher', {
      pay_model: 'salary',
      monthly_salary: salary(90_000),
    }),
    salesRep: hire('Tola Sales', 'tola.sales', 'sales_rep', {
      pay_model: 'mixed',
      monthly_salary: salary(70_000),
      commission_rate: 5,
    }),
    apprentice: hire('Ikenna Apprentice', 'ikenna', 'apprentice', {
      pay_model: 'salary',
      is_apprentice: true,
      stipend: salary(25_000),
    }),
  };
  for (const { rate, ...work } of PIECE_RATES) savePieceRate(ctx, { ...work, rate: money(rate) });
  return staff;
}
