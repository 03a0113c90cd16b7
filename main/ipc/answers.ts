/*
 * Joins the answer maps of the separate domains into one type that goes from channel name to
 * answer, and offers a lookup by channel on top of it. Everything here is a type, so the imports
 * vanish when the program is built and load no service at run time. A new domain needs two
 * additions: its import and its line in the intersection. Two domains that declare the same
 * channel raise no error here; the channel then gets the intersection of both answers, which may
 * be a type that no value can satisfy.
 */
import type { UpdateAnswers } from '../host/updates/records.ts';
import type { ApiKeyAnswers } from '../services/apiKeys/records.ts';
import type { AppAnswers } from '../services/app/records.ts';
import type { AppointmentAnswers } from '../services/appointments/records.ts';
import type { ApprovalAnswers } from '../services/approvals/records.ts';
import type { AssistantAnswers } from '../services/assistant/records.ts';
import type { MeasurementAnswers } from '../services/atelier/measurements/records.ts';
import type { AtelierAnswers } from '../services/atelier/records.ts';
import type { ReminderAnswers } from '../services/atelier/reminders/records.ts';
import type { AuditAnswers } from '../services/audit/records.ts';
import type { BackupAnswers } from '../services/backups/records.ts';
import type { BankingAnswers } from '../services/banking/records.ts';
import type { CashAnswers } from '../services/cash/records.ts';
import type { ModifierAnswers } from '../services/catalogue/modifiers/records.ts';
import type { PromotionAnswers } from '../services/catalogue/promotions/records.ts';
import type { CatalogueAnswers } from '../services/catalogue/records.ts';
import type { CloudAnswers } from '../services/cloud/records.ts';
import type { CloudBackupAnswers } from '../services/cloudBackups/records.ts';
import type { CrmAnswers } from '../services/crm/records.ts';
import type { CustomerAnswers } from '../services/customers/records.ts';
import type { CustomFieldAnswers } from '../services/customFields/records.ts';
import type { CycleAnswers } from '../services/cycle/records.ts';
import type { DashboardAnswers } from '../services/dashboard/records.ts';
import type { DataResetAnswers } from '../services/dataReset/records.ts';
import type { DemoAnswers } from '../services/demo/records.ts';
import type { DocumentAnswers } from '../services/documents/records.ts';
import type { EquipmentAnswers } from '../services/equipment/records.ts';
import type { ExpenseAnswers } from '../services/expenses/records.ts';
import type { GiftCardAnswers } from '../services/giftCards/records.ts';
import type { GymAnswers } from '../services/gym/records.ts';
import type { LeaveAnswers } from '../services/hr/leave/records.ts';
import type { PayrollAnswers } from '../services/hr/pay/records.ts';
import type { PerformanceAnswers } from '../services/hr/performance/records.ts';
import type { HrAnswers } from '../services/hr/records.ts';
import type { RecruitmentAnswers } from '../services/hr/recruitment/records.ts';
import type { I18nAnswers } from '../services/i18n/records.ts';
import type { InsightAnswers } from '../services/insights/records.ts';
import type { InventoryAnswers } from '../services/inventory/records.ts';
import type { LaundryAnswers } from '../services/laundry/records.ts';
import type { LedgerAnswers } from '../services/ledger/records.ts';
import type { LinkAnswers } from '../services/link/records.ts';
import type { MaterialAnswers } from '../services/materials/records.ts';
import type { NotificationAnswers } from '../services/notifications/records.ts';
import type { OnlineStoreAnswers } from '../services/onlineStore/records.ts';
import type { PharmacyAnswers } from '../services/pharmacy/records.ts';
import type { PlatformNoticeAnswers } from '../services/platformNotices/records.ts';
import type { LabelAnswers } from '../services/printing/labels/records.ts';
import type { PrintingAnswers } from '../services/printing/records.ts';
import type { ProductionAnswers } from '../services/production/records.ts';
import type { ProjectAnswers } from '../services/projects/records.ts';
import type { PurchasingAnswers } from '../services/purchasing/records.ts';
import type { QuoteAnswers } from '../services/quotes/records.ts';
import type { ReadyToWearAnswers } from '../services/readyToWear/records.ts';
import type { ReceivableAnswers } from '../services/receivables/records.ts';
import type { RecycleBinAnswers } from '../services/recycleBin/records.ts';
import type { RepairAnswers } from '../services/repair/records.ts';
import type { ReportAnswers } from '../services/reports/records.ts';
import type { RestaurantAnswers } from '../services/restaurant/records.ts';
import type { RestoreAnswers } from '../services/restore/records.ts';
import type { SalesAnswers } from '../services/sales/records.ts';
import type { SearchAnswers } from '../services/search/records.ts';
import type { SettingsAnswers } from '../services/settings/records.ts';
import type { StaffAnswers } from '../services/staff/records.ts';
import type { SyncAnswers } from '../services/sync/records.ts';
import type { TradeWorkAnswers } from '../services/tradeWork/records.ts';
import type { UserAnswers } from '../services/users/records.ts';
import type { WaiterAnswers } from '../services/waiters/records.ts';
import type { WebhookAnswers } from '../services/webhooks/records.ts';
import type { WorkforceAnswers } from '../services/workforce/records.ts';
import type { Channel } from './contract.ts';

/** The answer type of every channel, for handlers and screens. Each domain declares its own in `records.ts`. */
// biome-ignore format: one domain a line, so that additions never meet
export type Answers =
  & AppAnswers
  & ApprovalAnswers
  & AssistantAnswers
  & AuditAnswers
  & BackupAnswers
  & CashAnswers
  & CatalogueAnswers
  & CustomerAnswers
  & ReceivableAnswers
  & CustomFieldAnswers
  & CycleAnswers
  & DataResetAnswers
  & RecycleBinAnswers
  & DemoAnswers
  & DocumentAnswers
  & GiftCardAnswers
  & PromotionAnswers
  & QuoteAnswers
  & I18nAnswers
  & InventoryAnswers
  & LabelAnswers
  & LaundryAnswers
  & RepairAnswers
  & PharmacyAnswers
  & GymAnswers
  & CrmAnswers
  & ProjectAnswers
  & AppointmentAnswers
  & LedgerAnswers
  & LinkAnswers
  & ReportAnswers
  & DashboardAnswers
  & InsightAnswers
  & ModifierAnswers
  & EquipmentAnswers
  & ReminderAnswers
  & AtelierAnswers
  & MaterialAnswers
  & MeasurementAnswers
  & NotificationAnswers
  & PrintingAnswers
  & ProductionAnswers
  & ReadyToWearAnswers
  & PurchasingAnswers
  & ExpenseAnswers
  & BankingAnswers
  & RestaurantAnswers
  & RestoreAnswers
  & SalesAnswers
  & SearchAnswers
  & SettingsAnswers
  & StaffAnswers
  & HrAnswers
  & PayrollAnswers
  & LeaveAnswers
  & PerformanceAnswers
  & RecruitmentAnswers
  & TradeWorkAnswers
  & CloudAnswers
  & CloudBackupAnswers
  & ApiKeyAnswers
  & PlatformNoticeAnswers
  & UpdateAnswers
  & UserAnswers
  & WaiterAnswers
  & SyncAnswers
  & OnlineStoreAnswers
  & WebhookAnswers
  & WorkforceAnswers
;

/**
 * The answer of one channel, looked up by its name. Because `C` may be any member of `Channel`,
 * the compiler accepts this index if `Answers` has an entry for each of them. A channel added to
 * the contract without an answer in some domain's map therefore shows up as a type error on this
 * line, and not at the place where the channel was added. For a union of channels the result is
 * the union of their answers, so a caller that wants one exact answer must pass a single channel
 * name.
 */
export type ChannelAnswer<C extends Channel> = Answers[C];
