import type { Migration } from '../migrate.ts';

/** Leaves only the end of each gift card's code in the audit log, where more people read than may spend the cards. */
export const shortCardCodes: Migration = {
  id: 150,
  name: 'short_card_codes',
  up: (db) =>
    db.exec(`
UPDATE audit_logs SET after_json = json_replace(after_json, '$.code', '…' || substr(after_json ->> 'code', -4))
WHERE action GLOB 'giftcard.*' AND iif(json_valid(after_json), after_json ->> 'code', NULL) NOT LIKE '…%';
`),
};
