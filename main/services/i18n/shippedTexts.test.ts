/*
 * Checks in a separate Node process that a document in French finds its texts on first use, inside
 * a transaction, and that Arabic and Chinese stay unloaded.
 */
import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';

import { applicationRoot } from '../../platform/application.ts';

// In a process of its own, since the other tests of this one may have loaded any language.
test('the first document in a language is already translated, and loads no other language', () => {
  // The filter keeps the languages that have a catalogue by then, so it shows what the translation
  // loaded.
  const script = `
    import { catalogueFor } from './shared/i18n/catalogues.ts';
    import { openShop } from './main/testing/shop.ts';
    const shop = openShop();
    await shop.call('settings.update', { document_language: 'fr' });
    const text = shop.db.transaction(() => shop.app.documentTranslator().t('common.actions.cancel'));
    console.log(JSON.stringify({ text, loaded: ['fr', 'ar', 'zh'].filter(catalogueFor) }));
    shop.close();`;
  // The script's relative imports resolve from the working directory, so it has to be the
  // application root. The module input type allows the top-level awaits.
  const output = execFileSync(process.execPath, ['--input-type=module', '-e', script], {
    cwd: applicationRoot,
    encoding: 'utf8',
  });
  expect(JSON.parse(output)).toEqual({ text: 'Annuler', loaded: ['fr'] });
});
