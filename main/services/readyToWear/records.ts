import type { PreorderStatus } from '../../../shared/fashion/preorders.ts';
import type { Tables } from '../../db/tables.ts';

export interface ReadyToWearAnswers {
  'rtw.collections': Collection[];
  'rtw.collection': CollectionReport;
  'rtw.saveCollection': { id: number };
  'rtw.assignStyles': { count: number };
  'rtw.preorders': Preorder[];
  'rtw.createPreorder': Preorder;
  'rtw.changePreorder': Preorder;
  'rtw.cancelPreorder': Preorder;
  'rtw.consignments': Consignment[];
  'rtw.consignment': ConsignmentDetail;
  'rtw.sendConsignment': ConsignmentDetail;
  'rtw.settleConsignment': ConsignmentDetail;
  'rtw.takeReportBack': ConsignmentDetail;
  'rtw.lookbook': Look[];
  'rtw.saveLook': { id: number };
}

export type MarkdownStep = { starts_on: string; percent: number };

export type Collection = Omit<Tables['collections'], 'markdowns'> & {
  /** Earliest first. */
  markdowns: MarkdownStep[];
  styles: number;
  /** The styles' stock over all warehouses. */
  units: number;
};

/** `sell_through` is the whole percent of all pieces, sold or on hand, that were sold. */
export type StyleFigures = { on_hand: number; sold: number; revenue: number; sell_through: number };
export type CollectionStyle = Pick<
  Tables['products'],
  'id' | 'name' | 'sku' | 'style_code' | 'selling_price'
> &
  StyleFigures;

export type CollectionReport = {
  collection: Collection & { markdown_now: number };
  styles: CollectionStyle[];
  totals: StyleFigures;
};

export type Preorder = Omit<Tables['preorders'], 'status'> & {
  status: PreorderStatus;
  customer_name: string;
  customer_phone: string | null;
  customer_group_id: number | null;
  product_name: string;
  variant_name: string | null;
  unit_allow_decimal: number | null;
  can_collect: number;
  /** The code of the card with the store credit of a cancelled pre-order. Null for whoever may not see gift cards. */
  gift_card: string | null;
};

type ConsignmentTotals = { with_partner: number; sold_value: number };
/** `over_reported`: two computers that worked apart wrote down more of a line than the partner was sent. */
export type Consignment = Tables['consignments'] & ConsignmentTotals & { over_reported: 0 | 1 };

export type ConsignmentLine = Tables['consignment_lines'] & {
  product_name: string;
  variant_name: string | null;
  with_partner: number;
  /** The numbers of the pieces that are still with the partner. */
  serials: string[];
};

export type ConsignmentDetail = {
  consignment: Tables['consignments'];
  lines: ConsignmentLine[];
  totals: ConsignmentTotals;
  /** What the partner reported, newest first. */
  reports: {
    reported_at: string;
    taken_back_at: string | null;
    lines: Pick<Tables['consignment_reports'], 'id' | 'line_id' | 'sold' | 'returned'>[];
  }[];
};

export type Look = Tables['lookbook_items'];
