/**
 * SQL for whether a row was made on this computer, whose id is the one parameter, or on a till that works on its
 * database. Of several computers that could put something right, the one that made the record does.
 */
export function madeHere(deviceId: string): string {
  return `${deviceId} IN (SELECT ? UNION ALL SELECT device_id FROM lan_devices)`;
}
