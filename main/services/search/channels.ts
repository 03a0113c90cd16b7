/*
 * Answers the search.global channel with globalSearch once registerSearchHandlers has run.
 */
import { serve } from '../../ipc/registry.ts';
import { globalSearch } from './globalSearch.ts';

export function registerSearchHandlers(): void {
  serve('search.global', {}, globalSearch);
}
