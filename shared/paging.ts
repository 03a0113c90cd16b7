/** One page of a list. Pages count from 1. */
export type PageResult<Row> = { rows: Row[]; total: number; page: number; pageSize: number };

/** What a screen sends with a list. */
export type PageRequest = { page?: number; pageSize?: number; sort?: string; dir?: string };
