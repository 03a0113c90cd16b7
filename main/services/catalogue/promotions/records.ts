import type { PromotionKind } from '../../../../shared/catalogue/promotions.ts';
import type { Tables } from '../../../db/tables.ts';

export type PromotionRecord = Omit<Tables['promotions'], 'kind'> & { kind: PromotionKind };

/** The names are given also when the record that they belong to is deleted. */
export type ListedPromotion = PromotionRecord & {
  product_name: string | null;
  category_name: string | null;
  collection_name: string | null;
  group_name: string | null;
};

export interface PromotionAnswers {
  'promotions.list': ListedPromotion[];
  'promotions.save': ListedPromotion[];
  'promotions.delete': ListedPromotion[];
  'promotions.applicable': PromotionRecord[];
  'promotions.exhausted': number[];
}
