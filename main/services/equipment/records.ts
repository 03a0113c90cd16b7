/*
 * Gives the shapes in which equipment data leaves the services: stored rows, narrowed or widened
 * with joined names and computed values. The computed ones, such as book_value and the ServiceDue
 * fields, are worked out on each read, so a change to a query in the register has to keep in step
 * with them.
 */
import type { ServiceDue } from '../../../shared/fashion/equipment.ts';
import type { Tables } from '../../db/tables.ts';

export type EquipmentAsset = Pick<
  Tables['fixed_assets'],
  | 'id'
  | 'uuid'
  | 'name'
  | 'asset_type'
  | 'serial_no'
  | 'location'
  | 'condition'
  | 'status'
  | 'cost'
  | 'purchase_date'
  | 'warranty_until'
  | 'run_hours'
  | 'assigned_user_id'
> & {
  /**
   * Null when nobody is assigned.
   */
  assigned_name: string | null;
  supplier_name: string | null;
  /**
   * The cost less all depreciation booked so far.
   */
  book_value: number;
  /** The number of the open repair. */
  open_repair: string | null;
  type_label: string;
  /** How many of its active schedules are due now. */
  service_due: number;
};

/**
 * The stored row together with what maintenanceDue says of it at the moment of reading.
 */
export type Schedule = Tables['asset_maintenance'] & ServiceDue;
export type DueService = Schedule & {
  asset_name: string;
  run_hours: number;
  assigned_user_id: number | null;
};
export type Repair = Tables['asset_repairs'] & { reported_by_name: string | null };

export type EquipmentDetail = {
  asset: EquipmentAsset;
  /**
   * Switched-off schedules too, which service_due leaves out.
   */
  maintenance: Schedule[];
  /**
   * Their cost follows the linked expense as it stands now, not the sum first logged.
   */
  log: (Tables['asset_maintenance_log'] & { task: string; user_name: string | null })[];
  repairs: Repair[];
  assignments: (Tables['asset_assignments'] & { user_name: string | null })[];
  incidents: Tables['asset_incidents'][];
  /**
   * No more than the 60 latest.
   */
  fuel: Tables['fuel_logs'][];
};

export type IncidentRow = Pick<Tables['asset_incidents'], 'id' | 'incident_date' | 'kind' | 'note'> & {
  asset_name: string;
  user_name: string | null;
};

export type RunningCost = {
  id: number;
  name: string;
  type_label: string;
  repairs: number;
  downtime_hours: number;
  services: number;
  fuel: number;
  fuel_per_hour: number | null;
  total: number;
};

/**
 * Ties each channel to the type of its answer. Those that create or save a record give its id.
 */
export type EquipmentAnswers = {
  'equipment.list': EquipmentAsset[];
  'equipment.get': EquipmentDetail;
  'equipment.register': { id: number };
  'equipment.update': { ok: true };
  'equipment.assign': { ok: true };
  'equipment.hours': { ok: true };
  'equipment.saveSchedule': { id: number };
  'equipment.logService': { ok: true };
  'equipment.due': DueService[];
  'equipment.reportFault': { id: number };
  'equipment.updateRepair': { ok: true };
  'equipment.incident': { id: number };
  'equipment.incidents': IncidentRow[];
  'equipment.fuel': { id: number };
  'equipment.costs': RunningCost[];
};
