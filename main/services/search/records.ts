/** What the search over everything answers. */
export interface SearchAnswers {
  'search.global': SearchHit[];
}

export type SearchKind =
  | 'product'
  | 'customer'
  | 'supplier'
  | 'sale'
  | 'serial'
  | 'repair'
  | 'laundry'
  | 'purchase'
  | 'order'
  | 'appointment';

export type SearchHit = {
  kind: SearchKind;
  id: number;
  title: string;
  subtitle: string | null;
  /** The route of the record's page. */
  path: string;
};
