/*
 * Collects what devices send in two arrays, in order of arrival, for a test to read.
 */
import type { HeartbeatReport } from '../../host/heartbeat.ts';
import type { SentReport } from '../../host/problems/report.ts';
import type { CloudServer } from './server.ts';

/** Keeps the heartbeats and problem reports that devices send. */
export function deviceRoutes(server: CloudServer) {
  const heartbeats: HeartbeatReport[] = [];
  const reports: SentReport[] = [];
  server.on('POST /api/devices/heartbeat', ({ json }) => void heartbeats.push(json()));
  // `push` returns the new length, so the first report is answered with R-1 and the second with
  // R-2.
  server.on('POST /api/crash-reports', ({ json }) => ({ reference: `R-${reports.push(json())}` }), {
    public: true,
  });
  return { heartbeats, reports };
}
