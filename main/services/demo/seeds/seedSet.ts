/** Amounts are hundredths of the currency unit, whatever decimals the business's currency has. */
export type SeedProduct = {
  name: string;
  cat: string;
  price: number;
  cost: number;
  stock?: number;
  reorder?: number;
  barcode?: string;
  type?: 'service';
  generic?: string;
  mfr?: string;
  /** Tracked by batch and expiry date; its stock comes only as batches. */
  expiry?: true;
};

/** The sample catalogue of one kind of business. The people and firms are made up. */
export type SeedSet = {
  categories: readonly string[];
  products: readonly SeedProduct[];
  customers: readonly { name: string; phone: string }[];
  suppliers: readonly { name: string; phone: string; contact_person: string }[];
};

/** Converts hundredths of the currency unit to the business's minor units. */
export type Cents = (hundredths: number) => number;
