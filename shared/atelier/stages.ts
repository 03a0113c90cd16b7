/** A step that a garment passes in the workshop. Orders and stage history store the code. */
export type FashionStage = { code: string; label: string };

export const FIRST_STAGE = 'received';
/** From here on a garment's fabric has left the stock. */
export const CUTTING_STAGE = 'cutting';
/** Finished, waiting for the client. */
export const READY_STAGE = 'ready';
export const DELIVERED_STAGE = 'delivered';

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

/** The list with clean, distinct codes, always from "received" to "ready" and "delivered". */
export function normaliseStages(stages?: readonly FashionStage[] | null): FashionStage[] {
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
    const stage = cleaned.get(code) ?? { code, label };
    cleaned.delete(code);
    return stage;
  };
  const first = take(FIRST_STAGE, 'Received');
  const last = [take(READY_STAGE, 'Ready'), take(DELIVERED_STAGE, 'Delivered')];
  return [first, ...cleaned.values(), ...last];
}

/** The code of the stage after this one, or null after the last and for a code that no stage has. */
export function nextStage(stages: readonly FashionStage[], code: string): string | null {
  const at = stages.findIndex((stage) => stage.code === code);
  return at < 0 ? null : (stages[at + 1]?.code ?? null);
}

/** An order stands where the least advanced of its garments stands. */
export function orderStage(stages: readonly FashionStage[], lineCodes: readonly string[]): string {
  const position = (code: string) =>
    Math.max(
      stages.findIndex((stage) => stage.code === code),
      0,
    );
  return (
    lineCodes.reduce<string | null>(
      (least, code) => (least !== null && position(least) <= position(code) ? least : code),
      null,
    ) ?? FIRST_STAGE
  );
}
