// The entry file of a worker thread. The bundle has it as dist/main/reads/worker.js.

import { serveReads } from '../../platform/longReads/serveReads.ts';
import { LONG_READS } from './reads.ts';

serveReads(LONG_READS);
