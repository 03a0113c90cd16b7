// The entry file of a worker thread. The bundle has it as dist/main/reads/worker.js.
import { LONG_READS } from './reads.ts';
import { serveReads } from './serveReads.ts';

serveReads(LONG_READS);
