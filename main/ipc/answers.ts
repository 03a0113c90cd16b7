import type { AppAnswers } from '../services/app/records.ts';
import type { AuditAnswers } from '../services/audit/records.ts';
import type { BackupAnswers } from '../services/backups/channels.ts';
import type { CatalogueAnswers } from '../services/catalogue/records.ts';
import type { I18nAnswers } from '../services/i18n/records.ts';
import type { NotificationAnswers } from '../services/notifications/records.ts';
import type { SettingsAnswers } from '../services/settings/records.ts';
import type { SchemaChannel } from './schemas/index.ts';

/**
 * What every channel answers. Each domain tells it in its `records.ts`, as one type from channel to answer;
 * handlers are held to it and screens read from it.
 */
export interface Answers extends AppAnswers {}
export interface Answers extends AuditAnswers {}
export interface Answers extends BackupAnswers {}
export interface Answers extends CatalogueAnswers {}
export interface Answers extends I18nAnswers {}
export interface Answers extends NotificationAnswers {}
export interface Answers extends SettingsAnswers {}

export type ServedChannel = SchemaChannel & keyof Answers;
export type ChannelAnswer<C extends ServedChannel> = Answers[C];
