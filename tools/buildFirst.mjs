import { buildWhatChanged } from './setup.mjs';

/** Real-window tests open the program as people get it: from its bundle. */
export default buildWhatChanged;
