/*
 * Draws the line under the till: the shortcuts that apply to this layout and person, then the
 * branch and the state of the shift. The keys themselves are handled in useTillKeys, so a change
 * there must be repeated in this list.
 */
import { useApp } from '../../../core/app.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { PoweredBy } from '../../../kit/index.ts';
import { offersWork } from '../actions/work.ts';
import { useTillSettings, useTillState } from '../tillContext.ts';

export function PosFooter() {
  const { t, lang } = useT();
  const layout = useTillSettings().till_layout;
  const work = useApp(offersWork);
  const customer = useApp((app) => app.term('customer', 'Customer'));
  const name = useApp((app) => app.session?.full_name);
  // Undefined until the shift has been loaded, and null when there is none. The status below keeps
  // the two apart, so that the till doesn't claim to be closed while it is still loading.
  const report = useTillState((state) => state.shift);
  // Named only where there are several branches to confuse; with one, this stays undefined and the
  // status starts with the shift.
  const branch = useApp(({ branches = [], session }) =>
    branches.length > 1 ? branches.find(({ id }) => id === session?.branch_id)?.name : undefined,
  );
  // An entry whose label comes out false or empty is dropped by the filter at the end, key and
  // all.
  const shortcuts = [
    ['0–9', layout === 'keypad' && t('pos.till.shortcut.quantity')],
    ['F1', t('common.actions.search')],
    ['F2', lang === 'en' ? customer : t('pos.till.shortcut.customer')],
    ['F3', t('pos.till.shortcut.held')],
    ['F4', t('pos.till.shortcut.hold')],
    ['F5', work && t('pos.till.shortcut.work')],
    ['F6', t('pos.till.shortcut.discount')],
    ['F7', t('pos.till.shortcut.register')],
    ['F8', t(layout === 'classic' ? 'pos.till.shortcut.pay' : 'pos.till.shortcut.charge')],
    ['F9', t('pos.till.shortcut.exact_cash')],
    ['Esc', t('common.actions.close')],
  ].filter(([, label]) => label);

  return (
    <footer className="till-footer" data-no-print>
      <ul>
        {shortcuts.map(([key, label]) => (
          <li key={String(key)}>
            <kbd dir="ltr">{key}</kbd> {label}
          </li>
        ))}
      </ul>
      <span>
        {branch && report !== undefined && `${branch} · `}
        {report &&
          t('pos.till.status.shift', {
            id: String(report.shift.id),
            name,
            amount: money(report.expectedCash),
          })}
        {report === null && t('pos.till.status.closed')}
      </span>
      <PoweredBy compact />
    </footer>
  );
}
