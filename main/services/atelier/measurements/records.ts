import type { Tables } from '../../../db/tables.ts';

export type MeasurementTemplate = Tables['measurement_templates'] & {
  fields: Tables['measurement_fields'][];
};

export type MeasurementValue = Tables['measurement_values'];

/** One measuring of a person. It is never edited: measuring again adds the next version. */
export type MeasurementVersion = Tables['measurement_versions'] & {
  measured_by_name: string | null;
  /** In the order of the template that they were taken with. */
  values: MeasurementValue[];
};

/** Whose measurements: the client's own, or those of someone the client orders for. */
export type MeasurementProfile = Tables['measurement_profiles'] & {
  customer_name: string;
  template_name: string | null;
  versions: number;
  latest: MeasurementVersion | null;
  /** The latest version has reached the re-measure age. */
  remeasure: boolean;
};

/** `history` starts with the newest version. */
export type ProfileWithHistory = MeasurementProfile & { history: MeasurementVersion[] };

export type ComparedMeasurement = {
  field_code: string;
  label: string;
  a: number | null;
  b: number | null;
  change: number | null;
};

/** The rows are in the unit of version `a`. */
export type VersionComparison = {
  a: MeasurementVersion;
  b: MeasurementVersion;
  unit: string;
  rows: ComparedMeasurement[];
};

export type Attachment = Tables['atelier_attachments'];

export type ClientSummary = {
  client: Tables['customers'] & { group_name: string | null; referrer_name: string | null };
  profiles: MeasurementProfile[];
  attachments: Attachment[];
  orders: { count: number; value: number; owing: number };
};

export type MeasurementAnswers = {
  'atelier.templates': MeasurementTemplate[];
  'atelier.saveTemplate': { id: number };
  'atelier.client': ClientSummary;
  'atelier.profiles': MeasurementProfile[];
  'atelier.profile': ProfileWithHistory;
  'atelier.saveProfile': { id: number };
  'atelier.recordMeasurements': MeasurementVersion;
  'atelier.compare': VersionComparison;
  'atelier.attachments': Attachment[];
  'atelier.addAttachment': { id: number };
  'atelier.removeAttachment': { ok: true };
};
