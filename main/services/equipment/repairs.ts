/*
 * Takes an asset's repair from the reported fault to its closing. Reporting opens a row and marks
 * the asset as under repair; updates may follow while the row is open. The update that moves it to
 * a closed status also pays the cost, settles the asset's condition and works out the downtime,
 * all in the transaction of that update. After that the row takes no more changes here.
 */
import { isOpenRepair } from '../../../shared/fashion/equipment.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { paymentAct } from '../expenses/paidTwice.ts';
import { notify } from '../notifications/notifications.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { requireAsset, scrap, setCondition } from './assets.ts';
import { type Payment, payExpense, REPAIRS } from './payExpense.ts';

type RepairInput = ChannelData<'equipment.updateRepair'>;

/** Opens a repair and returns its id. An asset has at most one open repair. */
export function reportFault(ctx: ServiceContext, input: ChannelData<'equipment.reportFault'>): number {
  const user = requireUser(ctx);
  const fault = input.fault.trim();
  if (!fault) throw invalid(msg('errors.equipment.what_wrong'));
  return ctx.db.transaction(() => {
    const asset = requireAsset(ctx, input.asset_id);
    // Looked up in the same transaction as the insert, and before a number is drawn, so a refused
    // report uses up no repair number.
    const open = ctx.db
      .prepare<{ repair_no: string }>(
        `SELECT repair_no FROM asset_repairs WHERE asset_id = ? AND status IN ('reported', 'in_repair') AND deleted_at IS NULL`,
      )
      .get(asset.id);
    if (open)
      throw invalid(
        msg('errors.equipment.name_already_down_under_repair_no', { a_name: asset.name, ...open }),
      );

    const repair_no = nextDocumentNumber(ctx, 'asset_repair');
    const id = insertRow(ctx, 'asset_repairs', {
      repair_no,
      asset_id: asset.id,
      fault,
      reported_by: user.id,
      reported_at: now(),
    });
    setCondition(ctx, asset, 'under_repair');
    // The key holds the repair's id, so a later fault of the same asset has a key of its own.
    notify(ctx, {
      kind: 'equipment_down',
      title: english('notifications.notice.machine_down', { name: asset.name }),
      body: fault,
      level: 'warning',
      entity: 'fixed_asset',
      entity_id: asset.id,
      dedupe_key: `equipment_down:${id}`,
    });
    audit(ctx, 'equipment.fault', 'fixed_asset', asset.id, null, { repair: repair_no, fault });
    return id;
  });
}

/** Writes the fields that are sent. The cost is paid when the repair is closed. */
export function updateRepair(
  ctx: ServiceContext,
  { id, paid_from, branch_id, drawer, explains_shortage, moved_by_hand, ...sent }: RepairInput,
): void {
  requireUser(ctx);
  const payment = { paid_from, branch_id, drawer, explains_shortage, moved_by_hand };
  ctx.db.transaction(() => {
    const stored = requireRow(ctx, 'asset_repairs', id, msg('errors.missing.repair'));
    // Closing is what pays, so refusing a closed repair keeps it from being paid a second time.
    if (!isOpenRepair(stored)) throw isClosed(stored);
    // An undefined value would overwrite the stored one in the merge below. Null passes, and
    // clears its field.
    const changes = Object.fromEntries(Object.entries(sent).filter(([, value]) => value !== undefined));
    const repair = { ...stored, ...changes };
    // The merged row decides, not the stored one. A cost of 80 sent together with the status
    // 'fixed' is thus paid as 80, even if the stored cost was 0.
    const fields = isOpenRepair(repair) ? changes : { ...changes, ...close(ctx, repair, payment) };
    // The cost stays with the state in which it is paid, so a new one has to count as a move.
    const costChanged = repair.cost !== stored.cost;
    updateRow(ctx, 'asset_repairs', id, { ...fields, ...(costChanged && { state_since: null }) });
    audit(ctx, 'equipment.repair', 'fixed_asset', stored.asset_id, { status: stored.status }, fields);
  });
}

const isClosed = ({ repair_no }: Tables['asset_repairs']) =>
  invalid(msg('errors.equipment.repair_no_closed', { repair_no }));

/** Pays for the repair, settles what becomes of the asset, and returns the columns that closing adds. */
function close(ctx: ServiceContext, repair: Tables['asset_repairs'], payment: Payment) {
  const asset = requireAsset(ctx, repair.asset_id);
  const description = `${repair.repair_no} · ${asset.name}`;
  const act = paymentAct('asset_repairs', repair.uuid, repair.cost);
  // The expense can be here while the row still reads as open, for instance when another computer
  // closed the repair at the same cost. It is then answered as closed.
  if (writtenInAct(ctx.db, 'expenses', act)) throw isClosed(repair);
  const outlay = { category: REPAIRS, amount: repair.cost, description, ...payment };
  // A repair without cost books no expense, and its expense_id stays null.
  const expense_id = repair.cost > 0 ? asSameAct(ctx, act, () => payExpense(ctx, outlay)) : null;
  setCondition(ctx, asset, repair.status === 'fixed' ? 'good' : 'written_off');
  if (repair.status === 'written_off') scrap(ctx, asset);
  const resolved_at = now();
  // From the report to the closing, in hours: 5 hours 30 minutes are 19,800,000 ms, which gives
  // 5.5.
  const downtime_hours = roundTo((Date.parse(resolved_at) - Date.parse(repair.reported_at)) / 3_600_000, 1);
  return { resolved_at, downtime_hours, expense_id };
}
