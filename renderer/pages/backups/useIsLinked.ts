import { useApp } from '../../core/app.ts';

/** Whether this is a linked till. The backups that it shows and makes are the main till's. */
export const useIsLinked = () => useApp((app) => Boolean(app.lan));
