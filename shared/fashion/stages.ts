/** A step of a garment's way through the workshop. */
export type FashionStage = Readonly<{ code: string; label: string }>;

/** Where every order and each of its garments starts. */
export const FIRST_STAGE = 'received';
export const READY_STAGE = 'ready';
export const DELIVERED_STAGE = 'delivered';
/** From here on the fabric of a garment is taken from stock. */
export const CUTTING_STAGE = 'cutting';

export const DEFAULT_FASHION_STAGES: readonly FashionStage[] = [
  { code: FIRST_STAGE, label: 'Received' },
  { code: 'measured', label: 'Measured' },
  { code: 'fabric_ready', label: 'Fabric ready' },
  { code: CUTTING_STAGE, label: 'Cutting' },
  { code: 'sewing', label: 'Sewing' },
  { code: 'embellishment', label: 'Embellishment' },
  { code: 'fitting', label: 'Fitting' },
  { code: 'adjustment', label: 'Adjustment' },
  { code: 'finishing', label: 'Finishing & pressing' },
  { code: 'qc', label: 'Quality check' },
  { code: READY_STAGE, label: 'Ready' },
  { code: DELIVERED_STAGE, label: 'Delivered' },
];

/** The shop's own stages made sound: each code once, "received" first, "ready" and "delivered" last. */
export function normaliseStages(stages: readonly FashionStage[] | null | undefined): FashionStage[] {
  const cleaned = new Map<string, FashionStage>();
  for (const stage of stages ?? DEFAULT_FASHION_STAGES) {
    const code = stage.code
      .trim()
      .toLowerCase()
      .replace(/[^a-z0-9_]+/g, '_');
    const label = stage.label.trim();
    if (code && label && !cleaned.has(code)) cleaned.set(code, { code, label });
  }
  const take = (code: string, label: string) => {
    const own = cleaned.get(code);
    cleaned.delete(code);
    return own ?? { code, label };
  };
  const first = take(FIRST_STAGE, 'Received');
  const last = [take(READY_STAGE, 'Ready'), take(DELIVERED_STAGE, 'Delivered')];
  return [first, ...cleaned.values(), ...last];
}

/** Where a stage stands in the workshop. One that is no longer listed counts as the first. */
export function stagePlace(stages: readonly FashionStage[], code: string): number {
  return Math.max(
    0,
    stages.findIndex((stage) => stage.code === code),
  );
}

/** Whether a garment at this stage has its cloth. A workshop without a cutting stage takes it on the first move. */
export function isCut(stages: readonly FashionStage[], code: string): boolean {
  return stagePlace(stages, code) >= Math.max(stagePlace(stages, CUTTING_STAGE), 1);
}

/** Null after the last stage. */
export function nextStage(stages: readonly FashionStage[], code: string): string | null {
  return stages[stagePlace(stages, code) + 1]?.code ?? null;
}

/** An order is as far as the least advanced of its garments. */
export function orderStage(stages: readonly FashionStage[], lineStages: readonly string[]): string {
  const place = (code: string) => stagePlace(stages, code);
  return lineStages.reduce(
    (least, code) => (place(code) < place(least) ? code : least),
    lineStages[0] ?? FIRST_STAGE,
  );
}
