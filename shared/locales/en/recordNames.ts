import { textsFromWords } from './fromTables.ts';

/** The records that the audit log and the sync queue name, by the names that they are stored under. */
const RECORDS = `
account accounts ai_insights ai_proposals api_key applicant applicants appointment appointments
approval_request approval_requests asset_assignments asset_incidents asset_maintenance asset_repairs
atelier_attachments atelier_group atelier_groups atelier_order atelier_order_line atelier_orders backup
bank_account bank_accounts bank_reconciliation bank_reconciliations branch branches brands business_settings
cash_shift cash_shifts categories checklist_run cheque cheques collection collections consignment
consignments crm_activities crm_campaign crm_campaigns crm_lead crm_leads crm_segment crm_segments
custom_field custom_field_definitions custom_field_values customer customer_group customer_groups
customer_payments customers deliveries delivery department departments deposit_receipt deposit_receipts
device dispense_order dispense_orders employee_components expense expense_budgets expense_categories
expense_category expense_requisition expense_requisitions expenses feedback_notes fixed_asset fixed_assets
fuel_logs gift_card gift_card_batch gift_card_transactions gift_cards goods_receipts gym_checkins gym_class
gym_classes gym_membership gym_memberships gym_plan gym_plans held_sale hr_checklist_item hr_checklist_items
hr_document hr_documents hr_events invoice invoices job_opening job_openings journal_entries journal_entry
label_template label_templates laundry_ticket laundry_tickets leave_adjustments leave_request leave_requests
leave_type leave_types lookbook_item lookbook_items measurement_profile measurement_profiles
measurement_template measurement_templates measurement_version measurement_versions modifier_group
modifier_groups module notification_outbox notification_transport numbering organization organizations
pay_component pay_components payment_method payment_methods payroll_adjustments payroll_openings
payroll_remittances payroll_run payroll_runs performance_goal performance_goals performance_review
performance_reviews permission pick_list piece_rate piece_rates preorder preorders print_job print_route
printer_profile printer_profiles product product_batch product_batches product_files product_serials
product_variant product_variants production_batch production_batches products project projects promotion promotions
public_holiday public_holidays purchase_order purchase_orders qr_order receipt reminder_template
reminder_templates repair_job repair_jobs report report_run report_schedule restaurant_order
restaurant_order_item restaurant_orders restaurant_tables rework rework_log role roles sale sale_returns
sales settings stations stock_count stock_counts stock_issue stock_issues stock_movements stock_transfer
stock_transfers style_bom style_boms supplier supplier_payments supplier_return supplier_returns suppliers
support_request support_requests system tax_rate tax_rates time_clock translation translation_overrides
units user users warehouse warehouses webhook woo_conflict woo_connection woo_job worker_profiles
worker_task worker_tasks
`;

/** What is not listed is shown by its stored name. */
export const recordNames = textsFromWords(RECORDS.trim().split(/\s+/), (name) => [
  [`common.record_name.${name}`, name.replaceAll('_', ' ')],
]);
