import type { FashionSettings } from '../../../shared/fashion/settings.ts';
import { normaliseStages } from '../../../shared/fashion/stages.ts';
import type { ServiceContext } from '../../context.ts';
import { getSettings } from '../settings/settings.ts';

/** The fashion settings, with the stage list in its effective form. */
export function fashionOf({ db }: Pick<ServiceContext, 'db'>): FashionSettings {
  const { fashion } = getSettings(db);
  return { ...fashion, stages: normaliseStages(fashion.stages) };
}

/** A stage that the shop has since removed shows as its code. */
export function stageLabel({ stages }: FashionSettings, code: string): string {
  return stages.find((stage) => stage.code === code)?.label ?? code.replaceAll('_', ' ');
}
