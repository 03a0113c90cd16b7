/*
 * Joins the fashion texts into one flat object, which the English catalogue spreads in turn.
 * Importing a new file is not enough: its texts appear only once it is spread below.
 */
import { fashionAgo } from './ago.ts';
import { fashionAtelier } from './atelier.ts';
import { fashionClient } from './client.ts';
import { fashionDashboard } from './dashboard.ts';
import { fashionEquipment } from './equipment.ts';
import { fashionGroups } from './groups.ts';
import { fashionMaterials } from './materials.ts';
import { fashionMeasurements } from './measurements.ts';
import { fashionProduction } from './production.ts';
import { fashionReadyToWear } from './readyToWear.ts';
import { fashionScan } from './scan.ts';
import { fashionTender } from './tender.ts';
import { fashionWords } from './words.ts';
import { fashionWorkers } from './workers.ts';
import { workshop } from './workshop.ts';

/**
 * Keys must differ between these parts: where two share one, the later spread silently replaces
 * the earlier text.
 */
export const fashion = {
  ...fashionAgo,
  ...fashionGroups,
  ...fashionScan,
  ...fashionAtelier,
  ...fashionWords,
  ...fashionClient,
  ...fashionProduction,
  ...fashionTender,
  ...fashionWorkers,
  ...workshop,
  ...fashionMeasurements,
  ...fashionMaterials,
  ...fashionEquipment,
  ...fashionReadyToWear,
  ...fashionDashboard,
} as const;
