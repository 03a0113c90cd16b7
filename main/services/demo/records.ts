export interface DemoAnswers {
  'demo.seed': DemoCounts;
}

/** How many records of each kind the sample data made. */
export type DemoCounts = { products: number; customers: number; suppliers: number; sales: number };
