/** The processing steps that a service can take. Every list of steps is kept in this order. */
export const LAUNDRY_STEPS = [
  'washing',
  'dry_cleaning',
  'drying',
  'starching',
  'ironing',
  'folding',
] as const;
export type LaundryStep = (typeof LAUNDRY_STEPS)[number];

const LAUNDRY_FLOW = [
  'pickup_scheduled',
  'picked_up',
  'received',
  'sorting',
  ...LAUNDRY_STEPS,
  'quality_check',
  'ready',
  'out_for_delivery',
  'delivered',
  'collected',
] as const;

export const ALL_STAGES = [...LAUNDRY_FLOW, 'cancelled'] as const;
export type LaundryStatus = (typeof ALL_STAGES)[number];

/** Reached only by paying the balance at the till. */
export const FINISHED: readonly LaundryStatus[] = ['collected', 'delivered'];
/** No work has started on the garments yet, so they can still be replaced. */
export const EDITABLE: readonly LaundryStatus[] = ['pickup_scheduled', 'picked_up', 'received', 'sorting'];
/** The garments are done, and the balance is what the customer pays next. */
export const HANDED_OVER: readonly LaundryStatus[] = ['ready', 'out_for_delivery'];

export const INTAKES = ['drop_off', 'pickup'] as const;
export type Intake = (typeof INTAKES)[number];
export const RETURN_MODES = ['collect', 'delivery'] as const;
export type ReturnMode = (typeof RETURN_MODES)[number];

export function isOpenTicket({ status }: { status: LaundryStatus }): boolean {
  return status !== 'cancelled' && !FINISHED.includes(status);
}

export function knownSteps(names: readonly unknown[]): LaundryStep[] {
  return LAUNDRY_STEPS.filter((step) => names.includes(step));
}

export function stepsFromName(name: string): LaundryStep[] {
  if (/dry clean/i.test(name)) return ['dry_cleaning', 'ironing'];
  // "Express Wash" is no pressing service.
  if (/iron only|(?<!ex)press/i.test(name)) return ['ironing'];
  if (/starch/i.test(name)) return ['washing', 'drying', 'starching', 'ironing'];
  if (/fold|kg|bulk/i.test(name)) return ['washing', 'drying', 'folding'];
  return ['washing', 'drying', 'ironing'];
}

/** The statuses that a ticket goes through, from intake to hand-over. */
export function routeFor(
  { intake, return_mode }: { intake: Intake; return_mode: ReturnMode },
  steps: readonly LaundryStep[],
  starched: boolean,
): LaundryStatus[] {
  return [
    ...(intake === 'pickup' ? (['pickup_scheduled', 'picked_up'] as const) : []),
    'received',
    'sorting',
    ...knownSteps(starched ? [...steps, 'starching'] : steps),
    'quality_check',
    'ready',
    ...(return_mode === 'delivery' ? (['out_for_delivery', 'delivered'] as const) : (['collected'] as const)),
  ];
}
