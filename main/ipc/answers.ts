import type { AppAnswers } from '../services/app/records.ts';
import type { AuditAnswers } from '../services/audit/records.ts';
import type { CatalogueAnswers } from '../services/catalogue/records.ts';
import type { SettingsAnswers } from '../services/settings/records.ts';
import type { UserAnswers } from '../services/users/records.ts';
import type { SchemaChannel } from './schemas/index.ts';

/**
 * What every channel answers. Each domain tells it in its `records.ts`, as one type from channel to answer;
 * handlers are held to it and screens read from it.
 */
export interface Answers extends AppAnswers, AuditAnswers, CatalogueAnswers, SettingsAnswers, UserAnswers {}

export type ServedChannel = SchemaChannel & keyof Answers;
export type ChannelAnswer<C extends ServedChannel> = Answers[C];
