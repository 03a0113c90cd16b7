/*
 * Stores the measurements of a client's profile as numbered versions, reads them back and compares
 * two of them. Recording checks the input first, then writes the version, its values and the audit
 * entry in one transaction, where the registered listeners run as well. Recording and comparing
 * both read through `getVersion`, which relies on `readVersions` to attach values to versions. A
 * version carries its own unit, so its values must be read together with it.
 */
import { measurementInRange } from '../../../../shared/fashion/measurements.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { roundTo } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { requireMoment } from '../../../moments.ts';
import { audit } from '../../audit/audit.ts';
import { getSettings } from '../../settings/settings.ts';
import { nextVersion, numberVersions } from './numbers.ts';
import type { MeasurementValue, MeasurementVersion, VersionComparison } from './records.ts';
import { getTemplate } from './templates.ts';

type MeasuredListener = (
  ctx: ServiceContext,
  customerId: number,
  profileLabel: string,
  versionNo: number,
  versionId: number,
) => void;

const listeners = new Set<MeasuredListener>();

/** Listeners run inside the transaction that stores the version. */
export function onMeasured(listener: MeasuredListener): void {
  listeners.add(listener);
}

/** Stores the profile's next version. Values outside the template's ranges need `confirm_out_of_range`. */
export function recordMeasurements(
  ctx: ServiceContext,
  input: ChannelData<'atelier.recordMeasurements'>,
): MeasurementVersion {
  const user = requireUser(ctx);
  const profile = requireRow(
    ctx,
    'measurement_profiles',
    input.profile_id,
    msg('errors.missing.measurement_profile'),
  );
  const unit = input.unit ?? getSettings(ctx.db).fashion.unit;
  // Without a template there are no fields: any code is accepted, no range is checked, and the
  // code serves as label.
  const fields = profile.template_id ? getTemplate(ctx, profile.template_id).fields : [];
  const fieldOf = new Map(fields.map((field) => [field.code, field]));
  const placeOf = (code: string) => fieldOf.get(code)?.sort_order ?? fields.length;

  // Blank, zero and negative entries are dropped, not refused. The sort sets the order of
  // insertion, and `readVersions` returns values by row id. Codes unknown to the template share
  // one place and keep their input order.
  const values = input.values
    .filter(({ value }) => Number.isFinite(value) && value > 0)
    .sort((a, b) => placeOf(a.field_code) - placeOf(b.field_code));
  if (values.length === 0) throw invalid(msg('errors.atelier_clients.enter_least_one_measurement'));
  const outside = values.flatMap(({ field_code, value }) => {
    const field = fieldOf.get(field_code);
    return field && !measurementInRange(field, value, unit) ? [field] : [];
  });
  const out_of_range = outside.map(({ code }) => code);
  // Thrown before the transaction, so nothing is stored. The caller can send the same input again
  // with `confirm_out_of_range`; the codes then go into the audit entry.
  if (outside.length > 0 && !input.confirm_out_of_range) {
    throw new AppError(
      'measurement_out_of_range',
      msg('errors.atelier_clients.check_outside_outside_usual_range_value', {
        outside: outside.map(({ label }) => label).join(', '),
        value: unit === 'cm' ? 'centimetres' : 'inches',
      }),
      { fields: out_of_range },
    );
  }
  const measured_at = input.measured_at ? requireMoment(input.measured_at, 'measured_at') : now();

  return ctx.db.transaction(() => {
    const version_no = nextVersion(ctx.db, profile.id);
    const version = { profile_id: profile.id, version_no, unit };
    const id = insertRow(ctx, 'measurement_versions', {
      ...version,
      measured_by: user.id,
      measured_at,
      notes: input.notes || null,
    });
    // Another computer's clock may run ahead, and every computer must come to the same numbers.
    numberVersions(ctx.db, new Set([id]));
    for (const { field_code, value } of values) {
      // The label is stored with the value, so reading and comparing versions needs no template.
      const label = fieldOf.get(field_code)?.label ?? field_code;
      insertRow(
        ctx,
        'measurement_values',
        { version_id: id, field_code, label, value: roundTo(value, 2) },
        false,
      );
    }
    updateRow(ctx, 'measurement_profiles', profile.id, {});
    audit(ctx, 'atelier.measured', 'measurement_version', id, null, {
      ...version,
      values: Object.fromEntries(values.map(({ field_code, value }) => [field_code, value])),
      out_of_range,
    });
    // Listeners are not awaited, so their work must be synchronous. The values are already
    // inserted, and a listener can read the whole version by its id.
    for (const listener of listeners) listener(ctx, profile.customer_id, profile.label, version_no, id);
    return getVersion(ctx, id);
  });
}

export function getVersion(ctx: ServiceContext, id: number): MeasurementVersion {
  const [version] = readVersions(ctx, 'v.id = ?', id);
  if (!version) throw notFound(msg('errors.missing.measurement'));
  return version;
}

/** The versions `v` that meet a condition with one parameter, newest first. */
export function readVersions(ctx: ServiceContext, condition: string, id: number): MeasurementVersion[] {
  // `condition` becomes part of the SQL text of both queries, so it must come from code, never
  // from input. It may name only columns of `v`, the one alias that both queries share.
  const values = ctx.db
    .prepare<MeasurementValue>(
      `SELECT m.* FROM measurement_versions v JOIN measurement_values m ON m.version_id = v.id
       WHERE ${condition} ORDER BY m.id`,
    )
    .all(id);
  const valuesOf = Map.groupBy(values, ({ version_id }) => version_id);
  return ctx.db
    .prepare<Omit<MeasurementVersion, 'values'>>(
      `SELECT v.*, u.full_name AS measured_by_name FROM measurement_versions v
       LEFT JOIN users u ON u.id = v.measured_by WHERE ${condition} ORDER BY v.version_no DESC`,
    )
    .all(id)
    .map((version) => ({ ...version, values: valuesOf.get(version.id) ?? [] }));
}

export function compareVersions(ctx: ServiceContext, aId: number, bId: number): VersionComparison {
  const a = getVersion(ctx, aId);
  const b = getVersion(ctx, bId);
  if (a.profile_id !== b.profile_id)
    throw invalid(msg('errors.atelier_clients.compare_measurements_same_person'));
  // With `a` in cm and `b` in inches, 40 becomes 101.6; the other way round, 101.6 becomes 40.
  const inUnitOfA = (value: number) => {
    if (a.unit === b.unit) return value;
    return roundTo(a.unit === 'cm' ? value * 2.54 : value / 2.54, 2);
  };
  const [ofA, ofB] = [byCode(a), byCode(b)];
  // Codes of `a` come first, then those that only `b` has. A side without the code gives null, and
  // so does `change`. From 100 cm to 40 inches the change is 1.6, rounded again because the
  // subtraction can leave a binary remainder.
  const rows = [...new Set([...ofA.keys(), ...ofB.keys()])].map((field_code) => {
    const [first, second] = [ofA.get(field_code), ofB.get(field_code)];
    return {
      field_code,
      label: first?.label ?? second?.label ?? field_code,
      a: first?.value ?? null,
      b: second ? inUnitOfA(second.value) : null,
      change: first && second ? roundTo(inUnitOfA(second.value) - first.value, 2) : null,
    };
  });
  return { a, b, unit: a.unit, rows };
}

/**
 * If a code occurs twice in a version, the later value wins.
 */
function byCode({ values }: MeasurementVersion): Map<string, MeasurementValue> {
  return new Map(values.map((value) => [value.field_code, value]));
}
