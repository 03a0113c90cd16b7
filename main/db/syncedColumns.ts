import { FORGOTTEN_NAME } from '../../shared/customers/contact.ts';
import { clockMinutes, LONGEST_LIKELY_HOURS } from '../../shared/hr/timeClock.ts';
import { english } from '../../shared/i18n/english.ts';
import {
  ACCOUNT_BALANCE,
  BATCH_LABOUR,
  BESPOKE_COST,
  BESPOKE_DUE,
  BESPOKE_PAID,
  CARD_BALANCE,
  CARD_STATUS,
  CONSIGNED,
  DISHES,
  entriesOf,
  GARMENT_LABOUR,
  GARMENT_MATERIAL,
  LAUNDRY_DEPOSIT,
  LAUNDRY_DUE,
  LEVEL,
  LIFETIME_POINTS,
  ORDER_PAID,
  ORDER_STATUS,
  PARTS,
  POINTS,
  PREORDER_PAID,
  postedBy,
  RECEIVED,
  RECOVERED,
  RECOVERIES,
  REPAIR_DEPOSIT,
  REPAIR_DUE,
  REPAIR_TOTAL,
  RETURNED,
  reported,
  SALE_DUE,
  SALE_PAID,
  SALE_STATUS,
  STORE_CREDIT,
  SUPPLIER_BALANCE,
  TIER,
  VISITS,
} from './documentSums.ts';

/**
 * Two computers may change one record before they hear of each other. This table says for every column of every synced
 * table what it is worth afterwards, so a new column needs an answer too:
 *
 * - `edited`: somebody typed or chose it. The later edit of the record stays.
 * - `state`: which step the record has reached. A copy that hadn't heard of the last step never takes it back.
 * - `sums`: it follows from documents. Every computer works it out from those that it has.
 * - `own`: each computer keeps its own value.
 * - `latest`: it has a time of its own.
 * - `grows`: it is never lowered, so the highest stays.
 * - `happened`: when it really happened. Whoever records the same again later moves nothing, so the earliest time stays.
 * - `gathers`: a JSON object to which every computer adds entries of its own, and all of them stay.
 */
export type SyncedColumns = {
  edited?: string;
  /**
   * The same, but each with a time of its own, which `updateRow` notes in `details_at`: whoever changes another part of
   * the record, or moves it on, undoes none of them. Those that only make sense together are joined by "+", and a table
   * of lines stands for all that the record has, unless `SyncChild.each` keeps them apart. What somebody approves, and the
   * lines and totals of a document, stay one.
   */
  details?: string;
  /** A column that holds a JSON object. Each of its fields has a time of its own in `details_at` too. */
  fields?: string;
  /**
   * What is to be done and for how much, with one time for all, `ordered_at`. Lines that have to fit it stay with it. Once
   * a sale has ended the work, all this is as it was then.
   */
  ordered?: string;
  state?: RecordState;
  /** SQL for each figure, in which `own` is the row. What travels in the record is overwritten by it. */
  sums?: Readonly<Record<string, string>>;
  /** The same for what follows from the record's own lines. Writing these sends the record, as its lines have changed. */
  totals?: Readonly<Record<string, string>>;
  /** Which rows have these sums, when not all do. */
  only?: string;
  /** For each kind of document that changes these sums, SQL for the rows that the arrived ones (`ids`) belong to. */
  from?: Readonly<Record<string, string>>;
  own?: string;
  sold?: SoldWork;
  /** Columns with a time of their own: the later one stays, whichever copy of the record was edited later. */
  latest?: readonly { at: string; columns: string }[];
  grows?: string;
  happened?: string;
  gathers?: string;
};

export type RecordState = {
  column: string;
  /**
   * The values that end what was possible before, each group further than the last. Going back to an earlier group
   * opens the record again. With `WHEN_SET`, any value ends it.
   */
  ends: readonly (readonly string[])[] | typeof WHEN_SET;
  /** Names who corrected the record. An end that was corrected stays, also beside a later one that nobody checked. */
  correctedBy?: string;
  /** Whether an end can't be right. Of two that nobody corrected, such a one gives way to the other. */
  isUnlikely?: (row: Readonly<Record<string, unknown>>) => boolean;
  /** The columns that are written together with the state, and stay with it. Until then some follow from documents. */
  with?: string;
  /** How much the state was reached with. Where nobody had heard of that, it can only have become less. */
  most?: string;
  /**
   * People move it between other values too, also back. The latest such move stays, whichever copy of the record was
   * edited later.
   */
  moves?: true;
};

/** Work that the till charges, or a quote. Its `sale_id` follows from its sales. */
export type SoldWork = {
  /** The states that a sale leaves it in, and which last as long as that sale. Without any, the state is one of its own. */
  states?: readonly string[];
  /** Only a void of the sale opens the work again, not a return. */
  outlastsReturn?: true;
  /** Whether somebody ended the work although it was paid, so that no sale opens it again. */
  endedByHand?: (row: Readonly<Record<string, unknown>>) => boolean;
};

export const WHEN_SET = 'when set';

/** Why a membership was cancelled with its sale. */
const SALE_UNDONE = [english('finance.memo.sale_voided'), english('finance.memo.sale_refunded')];

/** Returns are added up here, since a sale's lines are worked out later. */
const lineStands = ({ outlastsReturn }: SoldWork) =>
  outlastsReturn
    ? 'TRUE'
    : `i.quantity > (SELECT ROUND(TOTAL(b.quantity), 6) FROM sale_returns r JOIN sale_return_items b ON b.return_id = r.id
       WHERE r.sale_id = i.sale_id AND b.sale_item_id = i.id)`;

/** SQL for whether the sale `s`, which a piece of work names, still pays for it. Lines of old sales don't name their work. */
export const stillPays = (sold: SoldWork, uuid: string) => `(s.status <> 'voided' AND COALESCE(
  (SELECT MAX(${lineStands(sold)}) FROM sale_items i WHERE i.sale_id = s.id AND i.source_uuid = ${uuid}),
  ${sold.outlastsReturn ? 'TRUE' : `s.status <> 'refunded'`}))`;

/**
 * SQL for the sale that a piece of work was paid with, apart from the one `except`. Two computers may each have charged
 * it: the first sale that still stands counts, and so does the deposit for it (`countUnusedDeposits`).
 */
export const saleOfWork = (sold: SoldWork, uuid: string, except = 'NULL') =>
  `(SELECT s.id FROM sale_items i CROSS JOIN sales s ON s.id = i.sale_id
  WHERE i.source_uuid = ${uuid} AND s.id IS NOT ${except} AND s.status <> 'voided' AND ${lineStands(sold)}
  ORDER BY s.created_at, s.uuid LIMIT 1)`;

/** SQL for whether its sale has ended the work, so that it may be paid no more. */
export const endedBySale = ({ states }: SoldWork, row: string) =>
  states ? `${row}.status IN ('${states.join(`', '`)}')` : 'TRUE';

function withSaleOfWork(table: string, columns: SyncedColumns): SyncedColumns {
  const { sold, sums, from } = columns;
  if (!sold) return columns;
  const sale = saleOfWork(sold, 'own.uuid');
  const sale_id = sold.states
    ? `iif(${endedBySale(sold, 'own')}, COALESCE(${sale}, own.sale_id), own.sale_id)`
    : sale;
  const ofSales = `SELECT w.id FROM sale_items i CROSS JOIN ${table} w ON w.uuid = i.source_uuid WHERE i.sale_id`;
  return {
    ...columns,
    sums: { ...sums, sale_id },
    from: {
      ...from,
      sales: `${ofSales} IN ids`,
      sale_returns: `${ofSales} IN (SELECT sale_id FROM sale_returns WHERE id IN ids)`,
    },
  };
}

/** Each device weighs the movements that arrive into its own average, from the cost that somebody set last. */
const AVERAGE_COST = { own: 'cost_price', latest: [{ at: 'cost_set_at', columns: 'set_cost' }] };

/** In the order of `syncEntities.ts`. The columns that every synced table has are left out. */
const COLUMNS: Readonly<Record<string, SyncedColumns>> = {
  organizations: {
    edited: 'settings_json',
    details: 'name business_type address phone email country currency tax_id logo_path',
  },
  custom_field_definitions: {
    edited:
      'module field_key label field_type options_json config_json sort_order visible_roles_json editable_roles_json is_active',
  },
  translation_overrides: { edited: 'lang message_key text reviewed updated_by' },
  business_settings: { edited: 'section', fields: 'value' },
  branches: { edited: 'organization_id code is_default', details: 'name address phone is_active+deleted_at' },
  warehouses: { edited: 'code is_default', details: 'name purpose is_active+deleted_at' },
  accounts: { edited: 'is_system', details: 'name code type+parent_id deleted_at' },
  roles: { edited: 'code is_system', details: 'name description role_permissions' },
  role_permissions: { edited: 'role_id permission_code' },
  users: {
    edited: 'last_login_at last_login_method last_login_device last_login_ip last_seen_at',
    details: 'password_hash pin_hash username full_name email phone commission_rate avatar_path language',
    // With their roles and branches. Whoever lost them may change a PIN where nobody has heard of it.
    latest: [{ at: 'rights_set_at', columns: 'is_active super_admin_until' }],
  },
  user_roles: { edited: 'user_id role_id' },
  user_branches: { edited: 'user_id' },
  departments: { edited: 'name code head_user_id parent_id is_active' },
  worker_profiles: {
    edited: 'user_id employee_no',
    details:
      'job_role pay_model+monthly_salary+hourly_rate+pay_frequency day_hours skills supervisor_id start_date is_apprentice+stipend max_open_tasks department_id employment_type status+end_date+exit_reason+exit_notes+deleted_at probation_end notice_days date_of_birth gender address personal_email emergency_name+emergency_phone+emergency_relation national_id tax_id tax_state pension_pin pension_pfa nhf_number bank_name+bank_account_no+bank_account_name annual_rent other_reliefs voluntary_pension pension_exempt nhf_exempt health_exempt tax_exempt',
  },
  pay_components: {
    edited: 'code',
    details: 'name kind+calc+default_value taxable pensionable regular is_active sort_order',
  },
  leave_types: {
    edited: 'code',
    details: 'name days_per_year paid carry_over_cap requires_approval allow_negative colour is_active',
  },
  public_holidays: { edited: 'holiday_date name' },
  job_openings: {
    edited: 'opened_on',
    details:
      'title department_id employment_type positions description requirements salary_from salary_to closes_on hiring_manager_id',
    state: { column: 'status', ends: [['closed', 'filled']], moves: true },
  },
  piece_rates: { edited: 'stage garment_type rate' },
  tax_rates: { edited: 'is_default', details: 'name rate is_active' },
  payment_methods: { edited: 'code', details: 'name kind opens_drawer is_active sort_order' },
  expense_categories: { details: 'name is_active+deleted_at' },
  units: { edited: 'name abbreviation allow_decimal sort_order color' },
  brands: { edited: 'name sort_order color' },
  categories: { details: 'name parent_id sort_order printer_profile_id color deleted_at' },
  stations: {
    edited:
      'name kind code sort_order ring_enabled ring_tone ring_volume ring_until_ack ring_repeat_seconds queue_mode target_minutes',
    details: 'is_active station_categories station_users station_waiters',
  },
  station_categories: { edited: 'category_id station_id category_uuid' },
  station_users: { edited: 'station_id user_id user_uuid' },
  station_waiters: { edited: 'station_id user_id user_uuid' },
  measurement_templates: { edited: 'name garment gender is_active sort_order' },
  measurement_fields: { edited: 'template_id code label min max sort_order' },
  collections: { details: 'name season launch_date markdowns is_active' },
  printer_profiles: {
    // Another printer that becomes the default one changes this, too, and must not undo where it is reached.
    details:
      'name kind connection+address+branch_id+device_id+device_name paper_width is_default is_active label_language+dpi category_uuids print_left_mm+print_width_mm print_routes',
    own: 'category_ids',
  },
  print_routes: { edited: 'job_type station printer_profile_id copies is_active sort_order is_automatic' },
  modifier_groups: {
    details: 'name min_select+max_select+free_quantity sort_order deleted_at modifier_options',
  },
  modifier_options: {
    edited:
      'group_id name price ingredient_product_id ingredient_product_uuid ingredient_quantity is_default is_active sort_order ingredient_unit_id ingredient_unit_uuid ingredient_unit_factor',
  },
  products: {
    // The search text is written anew where its words came from two computers.
    edited: 'has_variants search_text',
    details:
      'name sku barcode description category_id brand_id unit_id product_type+track_stock+track_batches+track_expiry+track_serials selling_price+minimum_price+price_basis+price_rule_kind+price_rule_value wholesale_price tax_rate_id+tax_inclusive reorder_level is_restricted generic_name manufacturer supplier_id image_path is_active+deleted_at allow_price_override loyalty_points warranty_days collection_id style_code material_kind fabric_width colour prep_minutes product_barcodes product_bundle_items product_units product_outlets product_modifier_groups',
    ...AVERAGE_COST,
  },
  product_files: { edited: 'headings is_export content kept_at export_uuid' },
  product_barcodes: { edited: 'product_id variant_id barcode pack_quantity' },
  product_bundle_items: {
    edited:
      'bundle_product_id component_product_id quantity unit_id unit_uuid unit_factor component_product_uuid',
  },
  product_units: { edited: 'product_id unit_id unit_uuid factor is_purchase_default is_issue_default' },
  product_outlets: { edited: 'product_id warehouse_id warehouse_uuid' },
  product_modifier_groups: { edited: 'product_id group_id sort_order group_uuid' },
  product_variants: {
    edited: 'product_id',
    details: 'name+attributes_json sku barcode selling_price is_active+deleted_at',
    ...AVERAGE_COST,
  },
  style_boms: {
    edited: 'product_id',
    details:
      'name is_composite embellishment_cost packaging_cost overhead_percent overhead_per_unit target_margin_percent notes deleted_at bom_items bom_labour',
  },
  bom_items: {
    edited: 'bom_id component_product_id component_variant_id quantity size_factors wastage_percent kind',
  },
  bom_labour: { edited: 'bom_id stage rate' },
  product_batches: {
    edited: 'product_id variant_id warehouse_id cost_price',
    details: 'batch_no expiry_date selling_price supplier_id location',
    own: 'quantity',
  },
  promotions: {
    details:
      'name kind+value+min_quantity+free_quantity+min_spend product_id+category_id+collection_id customer_tier+customer_group_id coupon_code starts_at+ends_at is_active+deleted_at time_from+time_to days_of_week max_uses max_uses_per_customer',
  },
  lookbook_items: { edited: 'title garment_type description image_path price_from is_public' },
  label_templates: { details: 'name+config_json is_default' },
  customer_groups: {
    details: 'name description color sort_order',
    // Its members, cards and promotions were released where it was deleted.
    state: { column: 'deleted_at', ends: WHEN_SET },
  },
  customer_group_prices: { edited: 'group_id product_id', details: 'price' },
  customers: {
    edited: 'code is_walk_in',
    details:
      'name phone email address birthday notes credit_limit customer_group_id whatsapp gender anniversary style_preferences body_notes photo_path source referrer_id payment_terms_days reminders_opt_out is_active+deleted_at',
    state: {
      column: 'name',
      ends: [[FORGOTTEN_NAME]],
      with: 'phone email address birthday notes is_active deleted_at',
    },
    latest: [{ at: 'marketing_consent_at', columns: 'marketing_consent' }],
    only: 'is_walk_in = 0',
    sums: {
      account_balance: ACCOUNT_BALANCE,
      loyalty_points: POINTS,
      lifetime_points: LIFETIME_POINTS,
      tier: TIER,
    },
    from: {
      sales: 'SELECT customer_id FROM sales WHERE id IN ids',
      sale_returns:
        'SELECT s.customer_id FROM sale_returns r JOIN sales s ON s.id = r.sale_id WHERE r.id IN ids',
      customer_payments: 'SELECT customer_id FROM customer_payments WHERE id IN ids',
      consignments: 'SELECT partner_customer_id FROM consignments WHERE id IN ids',
      loyalty_transactions: 'SELECT customer_id FROM loyalty_transactions WHERE id IN ids',
    },
  },
  suppliers: {
    edited: 'code',
    details: 'name contact_person phone email address tax_id credit_days is_active+deleted_at',
    sums: { balance: SUPPLIER_BALANCE },
    from: {
      purchase_orders: 'SELECT supplier_id FROM purchase_orders WHERE id IN ids',
      goods_receipts: `SELECT o.supplier_id FROM goods_receipts g JOIN purchase_orders o ON o.id = g.purchase_order_id
        WHERE g.id IN ids`,
      fixed_assets: 'SELECT supplier_id FROM fixed_assets WHERE id IN ids',
      supplier_returns: 'SELECT supplier_id FROM supplier_returns WHERE id IN ids',
      supplier_payments: 'SELECT supplier_id FROM supplier_payments WHERE id IN ids',
      cheques: 'SELECT supplier_id FROM cheques WHERE id IN ids',
    },
  },
  measurement_profiles: { edited: 'customer_id label template_id gender notes' },
  measurement_versions: { edited: 'profile_id version_no unit measured_by measured_at notes' },
  measurement_values: { edited: 'version_id field_code label value' },
  cash_shifts: {
    edited: 'user_id opened_at opening_float note',
    state: {
      column: 'status',
      ends: [['closed']],
      with: 'closed_at expected_cash actual_cash difference closed_by authorized_by',
    },
    grows: 'cash_in cash_out cash_refunded',
  },
  sales: {
    edited:
      'receipt_no customer_id user_id shift_id warehouse_id subtotal discount_total tax_total total change_due cost_total note source source_ref_id held_no idempotency_key sale_date discount_reason discount_approved_by points_earned points_redeemed points_discount settled_lines paid_on_delivery',
    details: 'due_date sent_at',
    state: { column: 'status', ends: [['voided']], with: 'voided_at void_reason voided_by' },
    sums: { status: SALE_STATUS, paid_total: SALE_PAID, balance_due: SALE_DUE },
    // Follows from all sales of the customer (`CREDIT_USED`).
    own: 'credit_used',
    from: {
      sale_returns: 'SELECT sale_id FROM sale_returns WHERE id IN ids',
      customer_payments: `SELECT COALESCE(a.sale_id, p.sale_id) FROM customer_payments p
        LEFT JOIN customer_payment_allocations a ON a.customer_payment_id = p.id
        WHERE p.id IN ids AND COALESCE(a.sale_id, p.sale_id) > 0`,
    },
  },
  sale_items: {
    edited:
      'sale_id product_id variant_id batch_id name sku quantity unit_price cost_price line_cost own_discount discount_amount points_discount tax_rate tax_amount line_total note modifiers_json discount_reason is_comp approved_by promotion_id source_kind source_id source_part source_uuid staff_user_id',
    sums: { returned_quantity: RETURNED },
    from: {
      sales: 'SELECT id FROM sale_items WHERE sale_id IN ids',
      sale_returns: 'SELECT sale_item_id FROM sale_return_items WHERE return_id IN ids',
    },
  },
  sale_payments: {
    edited: 'sale_id payment_method_id amount reference currency foreign_amount exchange_rate source_uuid',
  },
  deposit_receipts: {
    edited: 'receipt_no customer_id user_id shift_id total change_due note legacy idempotency_key',
    state: { column: 'status', ends: [['voided']], with: 'voided_at void_reason voided_by' },
  },
  deposit_receipt_lines: {
    edited: 'receipt_id source_kind source_id source_uuid ref title amount owing_after',
    // Once returns of several sales are here, their parts are added up (`settleReturnedDeposits`).
    grows: 'paid_back',
    // By cancelling the work. The shop opens that again when another computer has handed the work over.
    state: { column: 'released', ends: WHEN_SET, with: 'kept' },
  },
  deposit_receipt_payments: { edited: 'receipt_id payment_method_id amount reference' },
  customer_payments: {
    edited:
      'customer_id amount payment_method_id reference note user_id shift_id receipt_no sale_id voids_uuid is_opening',
  },
  customer_payment_allocations: { edited: 'customer_payment_id sale_id amount' },
  sale_returns: {
    edited:
      'return_no sale_id user_id shift_id reason refund_total refund_method_id restock payout points_taken points_given store_refund never_delivered',
  },
  loyalty_transactions: { edited: 'customer_id kind points reference_type reference_id note' },
  sale_return_items: { edited: 'return_id sale_item_id product_id quantity amount tax_amount' },
  stock_movements: {
    edited:
      'product_id variant_id batch_id warehouse_id movement_type quantity before_quantity after_quantity unit_cost reference_type reference_id sent_for counted counted_at moved_at note user_id',
    happened: 'created_at',
    own: 'bin_id',
  },
  stock_transfers: {
    edited: 'transfer_no user_id',
    state: {
      column: 'status',
      ends: [['dispatched'], ['received']],
      with: 'from_warehouse_id to_warehouse_id note dispatched_at received_at',
    },
  },
  stock_transfer_items: {
    edited:
      'transfer_id product_id variant_id name quantity unit_id unit_uuid unit_factor received_quantity serials_json',
  },
  stock_issues: {
    edited: 'issue_no note needed_by requested_by',
    state: {
      column: 'status',
      ends: [['rejected', 'cancelled'], ['issued', 'consumed'], ['received']],
      with: 'purpose from_warehouse_id to_warehouse_id department issued_by issued_at received_by received_at decided_by reject_reason cancel_reason discrepancy_note approved_by approved_at collected_by collector_name',
      moves: true,
    },
  },
  stock_issue_items: {
    edited:
      'issue_id product_id variant_id batch_id name quantity_requested unit_cost unit_id unit_uuid unit_factor quantity_issued quantity_received quantity_returned serials_json',
  },
  stock_issue_returns: { edited: 'issue_id product_id variant_id name quantity note user_id' },
  stock_counts: {
    edited: 'count_no warehouse_id kind is_opening note user_id',
    state: { column: 'status', ends: [['completed']], with: 'completed_at run_error run_started_at' },
  },
  stock_count_items: {
    edited: 'count_id product_id variant_id name expected_quantity',
    latest: [
      { at: 'changed_at', columns: 'counted_quantity counted_at difference applied_at applied_difference' },
    ],
  },
  purchase_orders: {
    edited: 'po_number order_date expected_date note user_id',
    // Goods may arrive while another computer still changes the draft, and they came as it was approved.
    state: {
      column: 'status',
      ends: [['cancelled'], ['partially_received', 'received']],
      with: 'approved_by supplier_id warehouse_id subtotal tax_total total',
      moves: true,
    },
    grows: 'closed',
    sums: { status: ORDER_STATUS, paid_total: ORDER_PAID },
    from: {
      goods_receipts: 'SELECT purchase_order_id FROM goods_receipts WHERE id IN ids',
      supplier_payments: 'SELECT purchase_order_id FROM supplier_payments WHERE id IN ids',
      supplier_returns: 'SELECT purchase_order_id FROM supplier_returns WHERE id IN ids',
    },
  },
  purchase_order_items: {
    edited:
      'purchase_order_id product_id variant_id name quantity unit_cost tax_rate line_total unit_id unit_uuid unit_factor price_basis price_rule_kind price_rule_value',
    sums: { received_quantity: RECEIVED },
    from: {
      purchase_orders: 'SELECT id FROM purchase_order_items WHERE purchase_order_id IN ids',
      goods_receipts: 'SELECT purchase_order_item_id FROM goods_receipt_items WHERE goods_receipt_id IN ids',
      supplier_returns: 'SELECT purchase_order_item_id FROM supplier_return_items WHERE return_id IN ids',
    },
  },
  supplier_payments: {
    edited:
      'supplier_id purchase_order_id amount payment_method_id reference note user_id withholding discount discount_by_rate voids_uuid',
  },
  goods_receipts: {
    edited:
      'grn_number purchase_order_id user_id note supplier_invoice_no extra_costs received_on repeats_id',
    sums: { total: postedBy('goods_receipt', 'total') },
    from: { journal_entries: entriesOf('goods_receipt') },
  },
  goods_receipt_items: {
    edited:
      'goods_receipt_id purchase_order_item_id product_id variant_id quantity unit_cost line_total tax_amount tax_rate batch_no expiry_date batch_id unit_id unit_uuid unit_factor serials_json',
  },
  supplier_returns: {
    edited:
      'return_no supplier_id purchase_order_id warehouse_id reason subtotal tax_total total user_id corrects_prices adds_costs',
  },
  supplier_return_items: {
    edited:
      'return_id product_id variant_id batch_id purchase_order_item_id goods_receipt_id name quantity unit_cost tax_rate line_total price_cut cost_cut variant_cost_cut',
  },
  expenses: {
    edited: 'reference_no user_id shift_id',
    // Lines add up to the amount.
    details:
      'expense_items+amount category_id expense_date description payment_method_id attachment_path branch_id',
    // Its entry was taken back where it was deleted.
    state: { column: 'deleted_at', ends: WHEN_SET },
  },
  expense_items: { edited: 'expense_id category_id description quantity unit_amount amount sort_order' },
  expense_requisitions: {
    edited: 'reference_no title reason needed_by requested_by',
    state: {
      column: 'status',
      ends: [['rejected', 'cancelled'], ['spent']],
      with: 'amount category_id decided_by decided_at decision_note expense_id',
      moves: true,
    },
  },
  expense_requisition_items: {
    edited: 'requisition_id category_id description quantity unit_amount amount sort_order',
  },
  invoices: {
    edited: 'invoice_no user_id',
    ordered:
      'customer_id issue_date valid_until subtotal discount_total tax_total total order_discount_amount order_discount_percent note',
    state: {
      column: 'status',
      ends: [['cancelled'], ['fulfilled']],
      with: 'sale_id fulfilled_at cancelled_at cancel_reason cancelled_by sent_at',
      moves: true,
    },
    sold: { states: ['fulfilled'], outlastsReturn: true },
  },
  invoice_items: {
    edited:
      'invoice_id product_id variant_id name sku quantity unit_price list_price discount_amount discount_percent tax_rate tax_inclusive tax_amount line_total note sort_order',
  },
  approval_requests: {
    edited:
      'area entity_id reference summary amount total_levels levels_json distinct_approvers requested_by',
    state: { column: 'status', ends: [['approved', 'rejected', 'cancelled']], with: 'decided_at' },
    totals: { current_level: LEVEL },
  },
  approval_steps: { edited: 'request_id level_no level_name decision user_id note' },
  atelier_groups: {
    edited:
      'group_no leader_customer_id occasion fabric_product_id fabric_variant_id fabric_per_member price_per_member',
    details: 'name event_date notes',
    state: { column: 'status', ends: [['closed']] },
  },
  atelier_group_members: { edited: 'group_id customer_id order_id fabric_allocated notes' },
  atelier_orders: {
    edited:
      'order_no customer_id order_type priority surcharge order_date subtotal discount total deposit_required group_id parent_order_id estimated_cost terms_signature pickup_signature delivery_proof track_token handover_address handover_rider handover_fee waive_storage_fee handover_fields',
    ordered: 'measurement_version_id',
    details:
      'occasion event_date sales_rep_id designer_id measurement_date fabric_ready_date expected_at notes',
    state: {
      column: 'status',
      ends: [['cancelled'], ['delivered']],
      with: 'stage delivered_at sale_id override_by warranty_until storage_fee cancelled_at cancel_reason refund_amount store_credit gift_card_id paid balance_due',
    },
    sold: { states: ['delivered'] },
    totals: { paid: BESPOKE_PAID, balance_due: BESPOKE_DUE },
    sums: { actual_cost: BESPOKE_COST, store_credit: STORE_CREDIT },
    from: {
      gift_cards: 'SELECT id FROM atelier_orders WHERE gift_card_id IN ids',
      deposit_receipts: `SELECT w.id FROM deposit_receipt_lines l JOIN atelier_orders w ON w.uuid = l.source_uuid WHERE l.receipt_id IN ids`,
      worker_tasks: 'SELECT order_id FROM worker_tasks WHERE order_id IS NOT NULL AND id IN ids',
      rework_log: 'SELECT order_id FROM rework_log WHERE order_id IS NOT NULL AND id IN ids',
    },
  },
  atelier_order_lines: {
    edited:
      'order_id garment_type style_description sketch_path fabric_source fabric_product_id fabric_variant_id fabric_qty customer_fabric_desc customer_fabric_qty customer_fabric_colour customer_fabric_photo lining interlining trims embellishments quantity unit_price line_total stage work_order_code measurement_version_id product_id variant_id member_customer_id estimated_cost sort_order',
    sums: { material_cost: GARMENT_MATERIAL, labour_cost: GARMENT_LABOUR },
    from: {
      atelier_orders: 'SELECT id FROM atelier_order_lines WHERE order_id IN ids',
      worker_tasks: 'SELECT line_id FROM worker_tasks WHERE line_id IS NOT NULL AND id IN ids',
    },
  },
  order_status_history: { edited: 'order_id line_id from_stage to_stage user_id note photo_path' },
  atelier_payments: { edited: 'order_id kind amount payment_method_id reference user_id shift_id' },
  atelier_order_materials: {
    edited: 'order_id line_id product_id variant_id description quantity unit_cost kind movement_id',
  },
  atelier_fittings: {
    edited: 'order_id appointment_id fitting_no',
    details: 'scheduled_at',
    state: {
      column: 'status',
      ends: [['cancelled']],
      with: 'notes adjustments signed_off signature_path user_id',
      moves: true,
    },
  },
  production_batches: {
    edited: 'batch_no product_id bom_id planned_qty start_date due_date cut_at estimated_cost notes',
    state: {
      column: 'status',
      // A batch only moves forward, but for one that is opened again.
      ends: [['cutting'], ['sewing'], ['finishing'], ['qc'], ['cancelled'], ['completed']],
      with: 'completed_at produced_qty rejected_qty material_cost labour_cost overhead_cost unit_cost',
      moves: true,
    },
    // A completed batch keeps what was charged to its pieces.
    only: `status <> 'completed'`,
    sums: { labour_cost: BATCH_LABOUR },
    from: {
      worker_tasks: 'SELECT batch_id FROM worker_tasks WHERE batch_id IS NOT NULL AND id IN ids',
      rework_log: 'SELECT batch_id FROM rework_log WHERE batch_id IS NOT NULL AND id IN ids',
    },
  },
  batch_outputs: { edited: 'batch_id variant_id size planned produced rejected' },
  batch_materials: {
    edited: 'batch_id product_id variant_id planned_qty issued_qty returned_qty',
    details: 'unit_cost worker_id',
    grows: 'wasted_qty',
  },
  rework_log: {
    edited: 'order_id line_id batch_id stage reason cost quantity user_id responsible_user_id',
    state: { column: 'status', ends: [['fixed', 'scrapped']], with: 'resolved_at' },
  },
  worker_tasks: {
    edited: 'order_id line_id batch_id stage user_id assigned_at due_at pieces rate is_rework',
    // Whoever finishes it once more elsewhere may not have heard that it was paid.
    details: 'payroll_run_id',
    state: {
      column: 'status',
      ends: [['done']],
      with: 'finished_at minutes earnings started_at',
      moves: true,
    },
  },
  payroll_adjustments: {
    edited:
      'user_id kind amount reason entry_date loan_uuid corrects_uuid asked is_extra basic_pay pensionable_pay unpaid_leave tax pension_employee pension_employer housing_fund health_employee health_employer',
    details: 'installment payroll_run_id',
    only: "kind IN ('advance', 'loan', 'deduction')",
    sums: { recovered: RECOVERED },
    from: {
      payroll_adjustments: `SELECT loan.id FROM payroll_adjustments back JOIN payroll_adjustments loan
        ON loan.uuid = back.loan_uuid WHERE back.id IN ids`,
      payroll_runs: `SELECT a.id FROM ${RECOVERIES} JOIN payroll_adjustments a ON a.uuid = recovery.value ->> 'uuid'
        WHERE l.run_id IN ids`,
    },
  },
  payroll_runs: {
    edited:
      'run_no period_from period_to total user_id gross_total tax_total pension_total housing_fund_total health_total employer_cost rules_label',
    state: {
      column: 'status',
      ends: [['discarded'], ['posted'], ['withdrawn']],
      with: 'posted_at paid_from approved_by approved_at deleted_at',
    },
  },
  payroll_lines: {
    edited:
      'run_id user_id salary piece_earnings commission overtime bonus advances deductions net detail_json allowances unpaid_leave gross taxable_pay tax pension_employee pension_employer housing_fund health_employee health_employer voluntary_pension other_deductions employer_benefits',
  },
  employee_components: {
    edited: 'user_id component_id',
    details: 'value starts_on+ends_on note payroll_run_id deleted_at',
  },
  payroll_remittances: {
    edited: 'run_id kind period_from period_to amount paid_on paid_from reference user_id',
    // Its entry was taken back where it was removed.
    state: { column: 'deleted_at', ends: WHEN_SET },
  },
  payroll_openings: {
    edited: 'user_id tax_year gross tax pension_employee pension_employer housing_fund net source',
  },
  leave_requests: {
    edited: 'user_id leave_type_id start_date end_date half_day days reason requested_by',
    state: {
      column: 'status',
      ends: [['approved', 'rejected'], ['cancelled']],
      with: 'decided_by decided_at decision_note',
    },
  },
  leave_adjustments: { edited: 'user_id leave_type_id leave_year days reason created_by' },
  hr_events: { edited: 'user_id kind event_date summary details_json recorded_by' },
  hr_checklist_items: {
    edited: 'user_id phase task due_date sort_order',
    state: { column: 'done_at', ends: WHEN_SET, with: 'done_by' },
  },
  hr_documents: {
    edited: 'user_id kind title file_path file_name mime size expires_on confidential uploaded_by',
  },
  performance_goals: {
    edited: 'user_id set_by',
    details: 'progress title description target unit weight due_date',
    state: { column: 'status', ends: [['achieved', 'missed', 'dropped']] },
  },
  performance_reviews: {
    edited: 'user_id reviewer_id period_from period_to',
    details: 'self_rating+self_comments manager_rating+strengths+improvements+manager_comments',
    state: {
      column: 'status',
      ends: [['manager_review'], ['completed'], ['acknowledged']],
      with: 'completed_at acknowledged_at',
    },
  },
  feedback_notes: { edited: 'user_id author_id kind body shared' },
  applicants: {
    edited: 'opening_id',
    details: 'full_name email phone source rating cv_path notes interview_at offer_amount',
    state: {
      column: 'stage',
      ends: [['rejected', 'withdrawn'], ['hired']],
      with: 'hired_user_id',
      moves: true,
    },
  },
  consignments: {
    edited: 'consignment_no partner_customer_id partner_name sent_at notes',
    totals: { status: CONSIGNED },
  },
  consignment_lines: {
    edited: 'consignment_id product_id variant_id qty_sent unit_price serials_json',
    totals: { qty_sold: reported('sold'), qty_returned: reported('returned') },
    from: { consignments: 'SELECT id FROM consignment_lines WHERE consignment_id IN ids' },
  },
  consignment_reports: {
    edited: 'consignment_id line_id serials_json',
    latest: [{ at: 'taken_back_at', columns: 'sold returned' }],
  },
  preorders: {
    edited: 'preorder_no customer_id batch_id user_id',
    ordered: 'product_id variant_id quantity unit_price total deposit_requested due_date notes',
    state: {
      column: 'status',
      ends: [['cancelled'], ['collected']],
      with: 'collected_at cancelled_at sale_id gift_card_id ready_at',
      moves: true,
    },
    sold: { states: ['collected'] },
    sums: { paid: PREORDER_PAID },
    from: {
      deposit_receipts: `SELECT w.id FROM deposit_receipt_lines l JOIN preorders w ON w.uuid = l.source_uuid WHERE l.receipt_id IN ids`,
    },
  },
  fixed_assets: {
    edited: 'cost salvage purchase_date life_months supplier_id',
    details: 'assigned_user_id condition run_hours name note asset_type serial_no warranty_until location',
    state: { column: 'status', ends: [['disposed']], with: 'disposed_at' },
    sums: { on_account: postedBy('fixed_asset', 'on_account') },
    from: {
      asset_depreciation: 'SELECT asset_id FROM asset_depreciation WHERE id IN ids',
      journal_entries: entriesOf('fixed_asset'),
    },
  },
  asset_depreciation: {
    edited: 'asset_id month',
    // Two computers that charge the same month may charge different amounts, of which the ledger keeps one.
    sums: {
      amount: `COALESCE((SELECT SUM(l.credit) FROM journal_entries e CROSS JOIN journal_lines l ON l.entry_id = e.id
        WHERE e.reference_type = 'depreciation' AND e.reference_id = own.asset_id AND l.posted_as = '1510'
          AND e.entry_date = own.month || '-28'), own.amount)`,
    },
    from: {
      fixed_assets: 'SELECT id FROM asset_depreciation WHERE asset_id IN ids',
      journal_entries: `SELECT id FROM asset_depreciation WHERE asset_id IN (${entriesOf('depreciation')})`,
    },
  },
  asset_maintenance: {
    edited: 'asset_id next_due_at',
    details: 'task interval_days+interval_hours last_done_at+last_hours is_active',
  },
  asset_maintenance_log: { edited: 'maintenance_id done_at hours cost note user_id expense_id' },
  asset_repairs: {
    edited: 'repair_no asset_id reported_by reported_at',
    details: 'fault technician vendor parts',
    state: {
      column: 'status',
      ends: [['fixed', 'written_off']],
      with: 'resolved_at expense_id downtime_hours cost',
      moves: true,
    },
  },
  asset_assignments: {
    edited: 'asset_id user_id assigned_at note',
    state: { column: 'returned_at', ends: WHEN_SET },
  },
  asset_incidents: { edited: 'asset_id kind incident_date note cost user_id' },
  fuel_logs: { edited: 'asset_id log_date litres cost hours_run note expense_id user_id' },
  atelier_attachments: { edited: 'entity entity_id kind path caption user_id' },
  restaurant_tables: { edited: 'name seats pos_x pos_y', own: 'section_id status current_order_id qr_token' },
  restaurant_orders: {
    edited: 'order_no opened_at',
    details: 'waiter_id guest_count customer_id tip note',
    latest: [{ at: 'moved_at', columns: 'table_id order_type left_tables' }],
    state: {
      column: 'status',
      ends: [['sent', 'preparing', 'ready', 'served', 'billing'], ['cancelled'], ['merged'], ['closed']],
      with: 'sale_id merged_into_order_id closed_at settled_lines sent_at ready_at served_at',
      moves: true,
    },
    // Guests who got their money back have left, and owe nothing more.
    sold: { states: ['closed'], outlastsReturn: true },
    totals: { subtotal: DISHES },
  },
  restaurant_order_items: {
    edited: 'product_id name unit_price prep_minutes variant_id ordered_at offers',
    // Whoever adds a dish sends the others along as they stood there.
    latest: [
      { at: 'changed_at', columns: 'quantity modifiers_json course note seat share_label share_of' },
      { at: 'counted_at', columns: 'ordered_quantity' },
      { at: 'moved_at', columns: 'order_id' },
    ],
    state: {
      column: 'status',
      // The kitchen cooks what it got, though somebody cancels it who hasn't heard. Cancelled food was sent before, and so
      // counts as opened again.
      ends: [['cancelled'], ['sent', 'preparing', 'ready', 'served']],
      with: 'ticket_uuid sent_quantity',
      most: 'quantity',
      moves: true,
    },
    gathers: 'count_changes',
    own: 'kitchen_ticket_id',
  },
  laundry_tickets: {
    edited: 'ticket_no customer_id received_at user_id deposit_requested',
    ordered:
      'subtotal discount total approved_by express express_fee pickup_fee delivery_fee piece_count intake return_mode',
    details:
      'expected_at special_instructions contact_phone pickup_address pickup_at delivery_address delivery_at',
    state: {
      column: 'status',
      ends: [['cancelled'], ['collected', 'delivered']],
      with: 'collected_at delivered_at sale_id cancelled_reason refunded picked_up_at picked_up_by out_at rider',
      moves: true,
    },
    sold: { states: ['collected', 'delivered'] },
    sums: { deposit: LAUNDRY_DEPOSIT, balance_due: LAUNDRY_DUE },
    from: {
      deposit_receipts: `SELECT w.id FROM deposit_receipt_lines l JOIN laundry_tickets w ON w.uuid = l.source_uuid WHERE l.receipt_id IN ids`,
    },
  },
  laundry_ticket_items: {
    edited:
      'ticket_id garment_name service_name quantity unit_price line_total list_price stain_notes color tag_no starch finish brand damage_notes',
    own: 'garment_type_id service_id',
  },
  repair_jobs: {
    edited: 'job_no customer_id received_at user_id',
    ordered: 'estimate labour_charge deposit_requested',
    details:
      'device_type brand model serial_no imei accessories complaint diagnosis technician_id promised_at',
    state: {
      column: 'status',
      ends: [['cancelled'], ['collected']],
      with: 'collected_at sale_id approved_at',
      moves: true,
    },
    sold: { states: ['collected'] },
    totals: { parts_total: PARTS, total: REPAIR_TOTAL },
    sums: { deposit: REPAIR_DEPOSIT, balance_due: REPAIR_DUE },
    from: {
      deposit_receipts: `SELECT w.id FROM deposit_receipt_lines l JOIN repair_jobs w ON w.uuid = l.source_uuid WHERE l.receipt_id IN ids`,
    },
  },
  repair_job_parts: {
    edited:
      'job_id product_id name quantity unit_price unit_cost line_total stock_movement_id serials_json list_price approved_by',
  },
  dispense_orders: {
    edited: 'order_no customer_id patient_name prescriber prescription_no note items_json total user_id',
    state: { column: 'status', ends: [['cancelled'], ['paid']], with: 'sale_id cancelled_at' },
    sold: { states: ['paid'] },
  },
  time_clock: {
    edited: 'user_id',
    details: 'clock_in branch_id note+edited_by',
    state: {
      column: 'clock_out',
      ends: WHEN_SET,
      correctedBy: 'edited_by',
      // The next morning's punch, on a computer that had not heard of the evening's.
      isUnlikely: ({ clock_in, clock_out }) =>
        clockMinutes({ clock_in: String(clock_in), clock_out: String(clock_out) }) >
        LONGEST_LIKELY_HOURS * 60,
    },
  },
  projects: {
    edited: 'project_no',
    details: 'name customer_id manager_id budget default_hourly_rate starts_on due_on description',
    state: { column: 'status', ends: [['completed', 'cancelled']], with: 'completed_at', moves: true },
  },
  project_milestones: { edited: 'project_id sort_order', details: 'name due_on completed_at' },
  project_tasks: {
    edited: 'project_id sort_order',
    details: 'milestone_ref title description assignee_id estimate_minutes due_on',
    state: { column: 'status', ends: [['done']], with: 'completed_at', moves: true },
  },
  project_time_logs: { edited: 'project_id task_title user_id minutes logged_on hourly_rate billable note' },
  project_links: { edited: 'project_id kind record_uuid' },
  deliveries: {
    edited:
      'delivery_no sale_id customer_id contact_name phone address scheduled_for user_id goods_json reference_type reference_id fee proof_path',
    state: {
      column: 'status',
      ends: [['cancelled', 'failed'], ['delivered']],
      with: 'delivered_at dispatched_at rider note',
      moves: true,
    },
  },
  crm_leads: {
    edited: 'lead_no',
    details: 'customer_id title value source owner_id expected_close_on notes',
    state: { column: 'stage', ends: [['won', 'lost']], with: 'closed_at lost_reason', moves: true },
  },
  appointments: {
    edited: 'appointment_no reference_type reference_id',
    ordered: 'service product_id price list_price approved_by',
    details: 'customer_id customer_name phone staff_user_id starts_at duration_minutes note branch_id',
    state: { column: 'status', ends: [['no_show', 'cancelled'], ['done']], moves: true },
    // Voiding the sale leaves the appointment done.
    sold: {},
  },
  crm_activities: {
    edited: 'customer_id lead_uuid kind summary user_id due_at',
    state: { column: 'done_at', ends: WHEN_SET },
  },
  product_serials: {
    edited: 'product_id variant_id serial goods_receipt_id supplier_id note',
    state: {
      column: 'status',
      ends: [['returned_to_supplier'], ['sold']],
      with: 'warehouse_id sale_id sale_item_id customer_id sold_at warranty_until',
      moves: true,
    },
  },
  crm_segments: { edited: 'name rules_json' },
  crm_campaigns: {
    edited: 'name segment_uuid channel subject body',
    state: { column: 'status', ends: [['sent']], with: 'sent_at sent_by recipients skipped' },
  },
  gift_cards: {
    edited:
      'code kind customer_id expires_at issued_by issued_sale_id last_used_at customer_group_id batch_no',
    // Of two computers that gave store credit for the same work, one may have known of more deposits.
    grows: 'initial_balance',
    state: { column: 'status', ends: [['void']], with: 'note' },
    sums: { balance: CARD_BALANCE, status: CARD_STATUS },
    from: { gift_card_transactions: 'SELECT card_id FROM gift_card_transactions WHERE id IN ids' },
  },
  gift_card_transactions: {
    edited: 'card_id type balance_after sale_id reference note user_id',
    grows: 'amount',
  },
  gym_plans: {
    edited: 'product_id',
    details: 'name description duration_days+visit_limit price is_active+deleted_at sort_order',
  },
  gym_memberships: {
    edited: 'membership_no customer_id plan_id plan_name',
    details: 'auto_renew starts_on+ends_on visit_limit',
    state: {
      column: 'status',
      // Paying says more than cancelling it unpaid. Once it is paid, cancelling it takes that back.
      ends: [['cancelled'], ['active', 'frozen']],
      with: 'sale_id price_paid frozen_on cancelled_reason',
      moves: true,
    },
    sold: {
      states: ['active', 'frozen'],
      endedByHand: ({ status, sale_id, cancelled_reason }) =>
        status === 'cancelled' && Boolean(sale_id) && !SALE_UNDONE.includes(String(cancelled_reason)),
    },
    sums: { visits_used: VISITS },
    from: { gym_checkins: 'SELECT membership_id FROM gym_checkins WHERE id IN ids' },
  },
  support_requests: {
    edited: 'reference area subject body contact context_json user_id',
    state: { column: 'status', ends: [['resolved']], with: 'resolved_at resolution' },
  },
  gym_checkins: { edited: 'customer_id membership_id checked_in_at user_id outcome standing reason' },
  reminder_templates: { edited: 'key channel audience enabled offset_minutes subject body' },
  gym_classes: {
    details: 'name trainer_id starts_at duration_minutes capacity location notes',
    state: { column: 'status', ends: [['cancelled']] },
  },
  gym_class_bookings: {
    edited: 'class_id customer_id booked_at',
    state: { column: 'status', ends: [['cancelled']], moves: true },
  },
  bank_accounts: { details: 'name bank_name account_last4 ledger_code is_active' },
  cheques: {
    edited:
      'cheque_no direction drawer_bank party_name customer_id supplier_id purpose counter_account amount cheque_date due_date memo recorded_by',
    state: {
      column: 'status',
      ends: [['deposited'], ['cancelled', 'bounced'], ['cleared']],
      with: 'bank_account_id deposited_at cleared_at bounced_at bounce_reason cancelled_at cancel_reason approved_by payment_id journal_entry_id reversal_entry_id',
    },
  },
  custom_field_values: {
    edited: 'definition_uuid module record_key value_text value_number value_json',
    // Files stay on the computer where they were added.
    own: 'earlier_files',
  },
  expense_budgets: { edited: 'category_id month amount' },
  bank_reconciliations: { edited: 'account_code statement_date statement_balance lines user_id' },
  journal_entries: {
    edited:
      'entry_no entry_date memo reference_type reference_id user_id reference_uuid revalued layby no_drawer',
  },
  journal_lines: { edited: 'entry_id account_id posted_as debit credit reconciled_at reconciliation_id' },
};

export const SYNCED_COLUMNS: Readonly<Record<string, SyncedColumns>> = Object.fromEntries(
  Object.entries(COLUMNS).map(([table, columns]) => [table, withSaleOfWork(table, columns)]),
);

/** Whether these are all figures that every device works out for itself. */
export function followsFromDocuments(table: string, columns: readonly string[]): boolean {
  const { sums, state } = SYNCED_COLUMNS[table] ?? {};
  return (
    sums !== undefined &&
    columns.length > 0 &&
    columns.every((column) => column in sums && column !== state?.column)
  );
}

const DETAILS = new Map(
  Object.entries(COLUMNS).map(([table, { details = '' }]) => [
    table,
    details.split(' ').flatMap((names) => (names ? [names.split('+')] : [])),
  ]),
);

/** The details of a table: those that go together, and tables of lines. */
export function detailsOf(table: string): readonly (readonly string[])[] {
  return DETAILS.get(table) ?? [];
}

/** The tables of what a sale pays for as a whole: work and quotes. */
export const SOLD_TABLES = Object.keys(SYNCED_COLUMNS).filter((table) => SYNCED_COLUMNS[table]?.sold);
