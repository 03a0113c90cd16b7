/** The chart of accounts that every business starts with, and where the program's own postings land in it. */

export const ACCOUNT_TYPES = ['asset', 'liability', 'equity', 'income', 'expense'] as const;

/**
 * Drawn from the array above, so a new type is added there. DEBIT_NATURE has to be looked at in
 * the same change: a type left out of it counts as credits less debits, so debits of 80 and
 * credits of 30 would come to -50 instead of 50.
 */
export type AccountType = (typeof ACCOUNT_TYPES)[number];

/** Their balance is debits less credits; that of all others is credits less debits. */
export const DEBIT_NATURE: ReadonlySet<AccountType> = new Set(['asset', 'expense']);

/** How many lines an account's ledger holds unless more are asked for. */
export const LEDGER_LINES = 5000;

/**
 * The shape that the entries of SYSTEM_ACCOUNTS are checked against. The code is a plain string
 * here because SystemAccountCode is itself drawn from that list; naming it in this type would make
 * the two depend on each other in a circle.
 */
export type SystemAccount = { readonly code: string; readonly name: string; readonly type: AccountType };

/**
 * The const assertion keeps each code as a literal type, and "satisfies" checks the entries
 * without widening them; a type annotation instead would turn SystemAccountCode into plain string.
 * Neither catches a code that is listed twice. The entries don't run in order of code: 5300 to
 * 5400 come after 6200. Two accounts normally carry a balance against their type: depreciation of
 * 200 credited to 1510, an asset, gives 0 - 200 = -200, and a discount of 50 debited to 4200, an
 * income account, gives -50, which lowers the sum of its group.
 */
export const SYSTEM_ACCOUNTS = [
  { code: '1000', name: 'Cash on Hand', type: 'asset' },
  { code: '1010', name: 'Bank / Card Clearing', type: 'asset' },
  { code: '1100', name: 'Accounts Receivable', type: 'asset' },
  { code: '1200', name: 'Inventory', type: 'asset' },
  { code: '1300', name: 'Staff Advances and Loans', type: 'asset' },
  { code: '1500', name: 'Fixed Assets', type: 'asset' },
  { code: '1510', name: 'Accumulated Depreciation', type: 'asset' },
  { code: '2000', name: 'Accounts Payable', type: 'liability' },
  { code: '2100', name: 'Sales Tax Payable', type: 'liability' },
  { code: '2200', name: 'Customer Deposits', type: 'liability' },
  { code: '2300', name: 'Loyalty Liability', type: 'liability' },
  { code: '2350', name: 'Gift Cards', type: 'liability' },
  { code: '2400', name: 'Withholding Tax Payable', type: 'liability' },
  { code: '2410', name: 'PAYE Payable', type: 'liability' },
  { code: '2420', name: 'Pension Payable', type: 'liability' },
  { code: '2430', name: 'Housing Fund (NHF) Payable', type: 'liability' },
  { code: '2440', name: 'Health Insurance Payable', type: 'liability' },
  { code: '2450', name: 'Other Payroll Deductions Payable', type: 'liability' },
  { code: '3000', name: "Owner's Equity", type: 'equity' },
  { code: '3100', name: 'Retained Earnings', type: 'equity' },
  { code: '4000', name: 'Sales Revenue', type: 'income' },
  { code: '4100', name: 'Service Revenue', type: 'income' },
  { code: '4200', name: 'Discounts Given', type: 'income' },
  { code: '4300', name: 'Other Income', type: 'income' },
  { code: '5000', name: 'Cost of Goods Sold', type: 'expense' },
  { code: '5100', name: 'Inventory Shrinkage', type: 'expense' },
  { code: '5200', name: 'Production Costs Absorbed', type: 'expense' },
  { code: '6000', name: 'Operating Expenses', type: 'expense' },
  { code: '6100', name: 'Cash Over / Short', type: 'expense' },
  { code: '6200', name: 'Depreciation', type: 'expense' },
  { code: '5300', name: 'Wages and Salaries', type: 'expense' },
  { code: '5310', name: 'Employer Pension and Statutory Contributions', type: 'expense' },
  { code: '5320', name: 'Staff Benefits', type: 'expense' },
  { code: '5400', name: 'Stock Issued for Use', type: 'expense' },
] as const satisfies readonly SystemAccount[];

/**
 * The union of the codes listed above, such as '1000' or '5400'. Taking an account out of the
 * list, or changing its code, makes the compiler reject a posting role that still names it.
 */
export type SystemAccountCode = (typeof SYSTEM_ACCOUNTS)[number]['code'];

/** A standard code that postings name and that a business may point at an account of its own. */
export type PostingRole = {
  /**
   * Has to be a code from the standard chart, so a mistyped one doesn't compile. It stays the
   * standard code even where a business points the role at an account of its own.
   */
  readonly code: SystemAccountCode;
  /**
   * Worded by what the role is for and not copied from the chart: 2000 is "Accounts Payable" there
   * and "Owed to suppliers" here.
   */
  readonly label: string;
  /**
   * Tells which money or goods end up under the role, so that somebody choosing an account for it
   * can tell it from its neighbours.
   */
  readonly hint: string;
};

/**
 * The roles cover the chart except for 3000, 3100 and 4300, which have no entry here. The type
 * checks that each code exists, but not that the list is complete or free of repeats, so a new
 * system account that postings use needs its role added by hand. The order is the list's own and
 * not that of the codes: 1500 and 1510 stand beside 6200 because their hints lean on each other,
 * "those" and "them" meaning the fixed assets named first. Moving one of the three alone would
 * leave its hint without a subject.
 */
export const POSTING_ROLES: readonly PostingRole[] = [
  { code: '1000', label: 'Cash', hint: 'Taken at the till and paid out of the drawer' },
  { code: '1010', label: 'Card and bank', hint: 'Every tender that is not cash' },
  { code: '1100', label: 'Owed by customers', hint: 'Sales on credit, until they are paid' },
  { code: '1200', label: 'Stock', hint: 'What goods on the shelf are worth' },
  { code: '1300', label: 'Staff advances', hint: 'Advances and loans to staff, until recovered from pay' },
  { code: '2000', label: 'Owed to suppliers', hint: 'Goods received and not yet paid for' },
  { code: '2100', label: 'Tax collected', hint: 'Sales tax charged to customers' },
  { code: '2200', label: 'Customer deposits', hint: 'Money taken before anything is handed over' },
  { code: '2300', label: 'Loyalty owed', hint: 'Points earned and not yet spent' },
  { code: '2350', label: 'Gift cards', hint: 'What is left on gift cards and vouchers' },
  { code: '4000', label: 'Sales', hint: 'What the shop sold, before tax' },
  { code: '4100', label: 'Services', hint: 'Labour, repairs and other work' },
  { code: '4200', label: 'Discounts given', hint: 'Money taken off a sale' },
  { code: '5000', label: 'Cost of goods sold', hint: 'What the things sold had cost' },
  { code: '5100', label: 'Stock losses', hint: 'Damage, expiry and count corrections' },
  {
    code: '5200',
    label: 'Production costs absorbed',
    hint: 'Labour, overhead and other expenses moved into the value of the stock, and goods whose stock is not counted',
  },
  { code: '6000', label: 'Operating expenses', hint: 'Spending with no category of its own' },
  { code: '6100', label: 'Cash over and short', hint: 'What a drawer was out by at close' },
  { code: '1500', label: 'Fixed assets', hint: 'Equipment and vehicles the shop owns' },
  { code: '1510', label: 'Accumulated depreciation', hint: 'How much of those has been used up' },
  { code: '6200', label: 'Depreciation', hint: 'The monthly cost of wearing them out' },
  { code: '5300', label: 'Wages', hint: 'Salaries, piece-rate pay and commission from payroll' },
  { code: '2400', label: 'Withholding tax', hint: 'Tax kept back from suppliers, owed to the authority' },
  { code: '2410', label: 'PAYE', hint: 'Income tax kept back from pay, owed to the tax authority' },
  {
    code: '2420',
    label: 'Pension',
    hint: 'Employee and employer pension, owed to the pension administrators',
  },
  { code: '2430', label: 'Housing fund', hint: 'NHF kept back from pay, owed to the mortgage bank' },
  { code: '2440', label: 'Health insurance', hint: 'Health contributions kept back and owed to the scheme' },
  {
    code: '2450',
    label: 'Other payroll deductions',
    hint: 'Union dues, cooperative savings and the like, owed on',
  },
  {
    code: '5310',
    label: 'Employer contributions',
    hint: 'The employer’s pension and statutory contributions',
  },
  {
    code: '5320',
    label: 'Staff benefits',
    hint: 'Health insurance, life assurance and other perks the business pays for',
  },
  {
    code: '5400',
    label: 'Stock issued for use',
    hint: 'Stock the store hands to a kitchen, workshop or department that uses it up',
  },
];
