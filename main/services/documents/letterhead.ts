import type { Translator } from '../../../shared/i18n/translator.ts';
import type { ReceiptSettings } from '../../../shared/settings/receipt.ts';
import { sayStartingText } from '../../../shared/settings/startingTexts.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import type { Tables } from '../../db/tables.ts';
import { documentTranslator } from '../i18n/translatorFor.ts';
import { getSettings } from '../settings/settings.ts';
import type { DocumentCurrency } from './format.ts';
import { inlineImage } from './inlineImage.ts';

export type DocumentOrganization = { name: string } & Partial<Tables['organizations']> & {
    /** Another branch than the main one, with its address and phone: the business's own are those of the main one. */
    branch_line?: string | null;
  };

/** What every document's context starts from. Its logos are data addresses. */
export type Letterhead = {
  t: Translator;
  organization: DocumentOrganization;
  settings: ReceiptSettings;
  branding: { logo_path: string | null; show_on_receipt: boolean };
  currency: DocumentCurrency;
  branch: string | null;
};

/** How documents write dates, for those that name no money. */
export function documentDates(db: NodeSqliteDriver) {
  const { locale, timezone } = getSettings(db);
  return { locale, timeZone: timezone || undefined };
}

/** A paper about a record names the record's branch, whoever prints it. Any other names that of the asking person. */
export function letterhead(
  { db, branchId }: ServiceContext,
  record?: { branch_id: number | null },
): Letterhead {
  const { business_name, receipt, branding, currency_symbol, decimal_places } = getSettings(db);
  const organization = db
    .prepare<Tables['organizations']>('SELECT * FROM organizations ORDER BY id LIMIT 1')
    .get();
  const branch = db
    .prepare<Pick<Tables['branches'], 'name' | 'address' | 'phone' | 'is_default'>>(
      'SELECT name, address, phone, is_default FROM branches WHERE id = ?',
    )
    .get(record?.branch_id ?? branchId);
  const branch_line =
    branch && !branch.is_default
      ? [branch.name, branch.address, branch.phone].filter(Boolean).join(' · ')
      : null;
  const t = documentTranslator(db);
  return {
    t,
    organization: organization
      ? { ...organization, logo_path: inlineImage(organization.logo_path), branch_line }
      : { name: business_name, branch_line },
    settings: receiptOnPaper(t, receipt),
    branding: { logo_path: inlineImage(branding.logo_path), show_on_receipt: branding.show_on_receipt },
    currency: { symbol: currency_symbol, decimals: decimal_places, ...documentDates(db) },
    branch: branch?.name ?? null,
  };
}

/** The receipt settings as documents take them: in their language, and with the logo as a data address. */
export function receiptOnPaper(t: Translator, receipt: ReceiptSettings): ReceiptSettings {
  return {
    ...receipt,
    header: sayStartingText(t, receipt.header),
    footer: sayStartingText(t, receipt.footer),
    logo_path: inlineImage(receipt.logo_path),
  };
}

/** The receipt's own logo, else the brand's where it may be used, else the organisation's. */
export function resolveReceiptLogo(
  settings: Pick<ReceiptSettings, 'show_logo' | 'logo_path'>,
  branding: Letterhead['branding'] | null | undefined,
  organizationLogo: string | null | undefined,
): string | null {
  if (!settings.show_logo) return null;
  return settings.logo_path || (branding?.show_on_receipt && branding.logo_path) || organizationLogo || null;
}

type ContactField = 'address' | 'phone' | 'tax_id';

/** The business's details on a document: those of the receipt settings where given, else the organisation's. */
export function businessContact(
  organization: DocumentOrganization,
  settings?: Partial<Pick<ReceiptSettings, ContactField>> | null,
): Record<ContactField, string | null> {
  const detail = (field: ContactField) => settings?.[field]?.trim() || organization[field] || null;
  return { address: detail('address'), phone: detail('phone'), tax_id: detail('tax_id') };
}
