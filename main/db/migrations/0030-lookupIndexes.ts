import type { Migration } from '../migrate.ts';

/**
 * The rows that travel inside a record are read, and replaced on arrival, by their parent. References of held
 * sales are looked up before a new one is given out.
 */
export const lookupIndexes: Migration = {
  id: 30,
  name: 'lookup_indexes',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
CREATE INDEX idx_print_routes_printer ON print_routes (printer_profile_id);
CREATE INDEX idx_atelier_materials_order ON atelier_order_materials (order_id);
CREATE INDEX idx_atelier_fittings_order ON atelier_fittings (order_id);
CREATE INDEX idx_payroll_lines_run ON payroll_lines (run_id);
CREATE INDEX idx_consignment_lines_consignment ON consignment_lines (consignment_id);
CREATE INDEX idx_bom_items_bom ON bom_items (bom_id);
CREATE INDEX idx_bom_labour_bom ON bom_labour (bom_id);
CREATE INDEX idx_batch_outputs_batch ON batch_outputs (batch_id);
CREATE INDEX idx_batch_materials_batch ON batch_materials (batch_id);
CREATE INDEX idx_held_sales_reference ON held_sales (reference);
CREATE INDEX idx_maintenance_log_schedule ON asset_maintenance_log (maintenance_id);
`;
