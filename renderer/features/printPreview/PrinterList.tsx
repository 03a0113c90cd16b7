/*
 * Works out which printers a document goes to and draws the list in which a person changes that.
 * The plan gives the printers ticked by default, otherPrinters() adds the remaining ones, and
 * sheetPrinterSelections() may move the tick for a sheet. All of them meet in one Selections
 * record under prefixed keys, which selectedTargets() turns into the targets of a job and
 * onlyMissed() rebuilds from the job's result. The components keep no selection themselves: they
 * report each change through onChange, and the owner of the record passes it back in.
 */
import { ChevronRight, TriangleAlert } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { ChannelAnswer } from '../../../main/ipc/answers.ts';
import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { PrintJobRecord, PrintPlan, PrintTarget } from '../../../main/services/printing/records.ts';
import { english } from '../../../shared/i18n/english.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { dpiOfHtml, labelPageOfHtml, paperForPrinter, paperOfHtml } from '../../../shared/printing/paper.ts';
import { appKind } from '../../core/hostVersion.ts';
import { useT } from '../../core/language.ts';
import { Checkbox, Icon, Spinner } from '../../kit/index.ts';
import { CopiesField } from './CopiesField.tsx';
import { connectionLabel, printerKindLabel } from './printerWords.ts';

type Target = NonNullable<ChannelInput<'printing.submit'>['targets']>[number];

/** What the person changed, by printer. The rest prints as planned. */
export type Selections = Readonly<Record<string, { chosen: boolean; copies: number }>>;

/**
 * A printer outside the plan, either a profile or one of the computer's own. The target function
 * hides which of the two it is, so callers need to supply nothing but the copies.
 */
export type OtherPrinter = {
  key: string;
  label: string;
  detail: string;
  dpi?: number | null;
  target: (copies: number) => Target;
};

/**
 * Planned printers have the prefix t:, further profiles p: and system printers s:, so a profile
 * with id 3 and a system printer named 3 can't share an entry in Selections.
 */
const keyOf = (target: PrintTarget) => `t:${target.printer_profile_id}`;

/** The printers that the routes did not choose: the shop's own, then those of this computer. */
export function otherPrinters(
  t: Translator,
  plan: PrintPlan | null,
  printers: ChannelAnswer<'printing.printers'> | null,
): OtherPrinter[] {
  if (!printers) return [];
  // Without a plan this set is empty, and all profiles are listed as further printers.
  const planned = new Set(plan?.targets.map((target) => target.printer_profile_id));
  const profiles = printers.profiles
    .filter(({ id }) => !planned.has(id))
    .map(({ id, name, kind, connection, address, dpi, computer }) => ({
      key: `p:${id}`,
      label: name,
      dpi,
      detail: [
        printerKindLabel(t, kind),
        connection === 'network' ? address : connectionLabel(t, { connection, computer }),
      ]
        .filter(Boolean)
        .join(' · '),
      target: (copies: number) => ({ printer_profile_id: id, copies }),
    }));
  // The label falls back to the plain name, but key and target use that name in either case, as it
  // is what the job is addressed by.
  const system = printers.system.map(({ name, displayName, isDefault }) => ({
    key: `s:${name}`,
    label: displayName || name,
    detail: t.t(isDefault ? 'reports.preview.system_default' : 'reports.preview.system_printer'),
    target: (copies: number) => ({ system_printer: name, copies }),
  }));
  return [...profiles, ...system];
}

/** The shop's sheet printer, where the routes of a document on a sheet lead only to rolls. */
export function sheetPrinterInstead(
  plan: PrintPlan | null,
  printers: ChannelAnswer<'printing.printers'> | null,
) {
  // We can't send a sheet to a printer on the network ourselves.
  const sheets = printers?.profiles.filter(
    (profile) => profile.connection !== 'network' && typeof paperForPrinter(profile) === 'string',
  );
  // One planned sheet printer is enough to leave the plan alone, so nothing is returned then.
  // Otherwise the first suitable profile in the list wins.
  const isPlanned = sheets?.some(({ id }) =>
    plan?.targets.some((target) => target.printer_profile_id === id),
  );
  return isPlanned ? undefined : sheets?.[0];
}

/**
 * For a document on a sheet: chooses the sheet printer in place of the rolls, if the screen prefers that or all of them are
 * on the network, where they refuse it. Then this computer's default printer serves a shop that has set up none for sheets.
 */
export function sheetPrinterSelections(
  html: string | undefined,
  plan: PrintPlan | null,
  printers: ChannelAnswer<'printing.printers'> | null,
  prefer = false,
): Selections {
  // An empty result leaves the plan's own ticks in force. That is so for a roll, for a document
  // that names no paper, and until both the document and the plan are there.
  if (!html || !plan || paperOfHtml(html)?.thermal !== false) return {};
  // The length has to be checked as well, since every() is true for an empty list and a plan
  // without targets would count as refused.
  const refused = plan.targets.length > 0 && plan.targets.every(({ connection }) => connection === 'network');
  if (!refused && !prefer) return {};
  const profile = sheetPrinterInstead(plan, printers);
  // The computer's default printer steps in only for a refused sheet. A mere preference without a
  // suitable profile changes nothing.
  const own = refused ? printers?.system.find(({ isDefault }) => isDefault) : undefined;
  const chosen = profile ? `p:${profile.id}` : own && `s:${own.name}`;
  if (!chosen) return {};
  // The planned printers need an explicit false, because a missing entry counts as ticked. With
  // target 1 on the network, no sheet profile and Office as the default printer, the result is t:1
  // not chosen and s:Office chosen with one copy.
  return {
    ...Object.fromEntries(
      plan.targets.map((target) => [keyOf(target), { chosen: false, copies: target.copies }]),
    ),
    [chosen]: { chosen: true, copies: 1 },
  };
}

/** One that is switched off stays in where no other prints its items: the log has to know that they are on no paper. */
export function selectedTargets(
  planned: readonly PrintTarget[],
  others: readonly OtherPrinter[],
  selections: Selections,
): Target[] {
  const chosenOthers = others.flatMap(({ key, target }) => {
    const selection = selections[key];
    return selection?.chosen ? [target(selection.copies)] : [];
  });
  // No entry means chosen, even for a printer that is switched off. The list shows such a printer
  // unticked, but it has to get this far for the rule below to see it.
  const chosen = planned.filter((target) => selections[keyOf(target)]?.chosen ?? true);
  const available = chosen.filter((target) => target.available);
  // True if each available printer takes just certain categories, so that none of them prints the
  // whole document. Take one for Mains that is on and one for Cakes that is off: both go into the
  // job. Add an available printer without categories, or tick a further one, and the Cakes printer
  // is left out. With no printer available the planned part stays empty.
  const isShared = available.length > 0 && available.every(({ categories }) => categories.length > 0);
  return [
    ...(isShared && chosenOthers.length === 0 ? chosen : available).map((target) => ({
      printer_profile_id: target.printer_profile_id,
      copies: selections[keyOf(target)]?.copies ?? target.copies,
    })),
    ...chosenOthers,
  ];
}

/** Leaves only the printers ticked that missed the document, with the copies that they missed: nothing is printed twice. */
export function onlyMissed(
  { targets }: Pick<PrintJobRecord, 'targets'>,
  plan: PrintPlan,
  others: readonly OtherPrinter[],
): Selections {
  // Keyed by profile id, or by the recorded name where a system printer has no id. A printer that
  // had no items to print missed nothing, so it is not among them.
  const missed = new Map(
    targets
      .filter(({ status, error_code }) => status !== 'sent' && error_code !== 'no_items')
      .map(({ printer_profile_id, printer_name, copies }) => [printer_profile_id ?? printer_name, copies]),
  );
  // Each printer gets an entry, also those that are done. Without the explicit false, a planned
  // printer that has printed would fall back to ticked and print again.
  const selection = (id: number | string) => ({ chosen: missed.has(id), copies: missed.get(id) ?? 1 });
  return Object.fromEntries([
    ...plan.targets.map((target) => [keyOf(target), selection(target.printer_profile_id)]),
    ...others.map(({ key, target }) => {
      const printer = target(1);
      // The job's record holds a system printer under its English wording, such as "System:
      // Office" for Office. The same wording is built here, whatever language the screen has, or
      // the lookup would find nothing.
      const id =
        'printer_profile_id' in printer
          ? printer.printer_profile_id
          : english('errors.print_problem.system_printer', { printer: printer.system_printer });
      return [key, selection(id)];
    }),
  ]);
}

/** The resolution that the bars of labels on a roll were laid out for. */
function barsDpi(html: string | undefined): number | null {
  // Null for documents that name a paper and for those without a label page, so no resolution
  // warning appears for them.
  return html && labelPageOfHtml(html) && !paperOfHtml(html) ? dpiOfHtml(html) : null;
}

type PrinterListProps = {
  html: string | undefined;
  plan: PrintPlan | null;
  /** Why there is no plan. */
  error: string | null;
  loading: boolean;
  others: readonly OtherPrinter[];
  selections: Selections;
  onChange: (key: string, selection: Selections[string]) => void;
};

export function PrinterList({ html, plan, error, loading, others, selections, onChange }: PrinterListProps) {
  const translator = useT();
  const { t } = translator;
  const [expanded, setExpanded] = useState(false);
  // A ticked printer keeps the group unfolded, so that nothing prints on a printer that is out of
  // sight. Folding takes effect once the last of them is unticked.
  const open = expanded || others.some(({ key }) => selections[key]?.chosen);
  // Several targets can report the same problem; the set shows each message once and lets the
  // message serve as the key.
  const problems = new Set(plan?.problems.map(({ message }) => message));
  const laidOut = barsDpi(html);
  // Gives a warning only if both resolutions are known and differ. For labels laid out at 203, a
  // printer with 300 gets one, while a printer with 203 or with no dpi gets none.
  const unevenBars = (dpi?: number | null) =>
    laidOut &&
    dpi &&
    dpi !== laidOut && (
      <span className="printers-warning">{t('reports.preview.resolution_differs', { dpi, laidOut })}</span>
    );
  return (
    <section className="printers">
      <h3>{t('reports.preview.printers')}</h3>
      {loading && <Spinner label={t('reports.preview.checking')} />}
      {error && <p className="printers-trouble">{error}</p>}
      {!loading &&
        !error &&
        !plan?.targets.length &&
        (appKind() === 'desktop' ? (
          <p className="printers-trouble">{t('reports.preview.nothing_assigned')}</p>
        ) : (
          <p className="printers-hint">{t('reports.preview.browser_dialog')}</p>
        ))}
      {plan?.targets.map((target) => {
        const key = keyOf(target);
        // The default for display follows availability, whereas selectedTargets() takes a missing
        // entry as chosen. An entry is written only when the person changes something, so merely
        // showing the list leaves that rule intact.
        const selection = selections[key] ?? { chosen: target.available, copies: target.copies };
        return (
          <PlannedPrinter
            key={key}
            target={target}
            warning={unevenBars(target.dpi)}
            selection={selection}
            onChange={(next) => onChange(key, next)}
          />
        );
      })}
      {others.length > 0 && (
        <>
          <button
            type="button"
            className="printers-more"
            aria-expanded={open}
            onClick={() => setExpanded(!open)}
          >
            <Icon icon={ChevronRight} size={14} />
            {t('reports.preview.other_printers', { count: others.length })}
          </button>
          {open && (
            // biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form
            <div role="group" aria-label={t('reports.preview.other_printers_aria')}>
              {others.map(({ key, label, detail, dpi }) => {
                const selection = selections[key] ?? { chosen: false, copies: 1 };
                return (
                  <div key={key} className="printer">
                    <Checkbox
                      label={label}
                      hint={
                        <>
                          {detail}
                          {unevenBars(dpi)}
                        </>
                      }
                      checked={selection.chosen}
                      onChange={(chosen) => onChange(key, { ...selection, chosen })}
                    />
                    {selection.chosen && (
                      <CopiesField
                        label={t('reports.preview.copies_for', { printer: label })}
                        value={selection.copies}
                        onChange={(copies) => onChange(key, { ...selection, copies })}
                      />
                    )}
                  </div>
                );
              })}
              <p className="printers-hint">{t('reports.preview.other_printers_hint')}</p>
            </div>
          )}
        </>
      )}
      {[...problems].map((message) => (
        <p key={message} className="printers-warning">
          <Icon icon={TriangleAlert} />
          <bdi>{sayAgain(translator, message)}</bdi>
        </p>
      ))}
    </section>
  );
}

type PlannedPrinterProps = {
  target: PrintTarget;
  warning: ReactNode;
  selection: Selections[string];
  onChange: (selection: Selections[string]) => void;
};

/**
 * A planned printer that is not available can't be ticked and has no copies field, and it shows as
 * unticked whatever the selection says. Its reason, if there is one, stands in the hint.
 */
function PlannedPrinter({ target, warning, selection, onChange }: PlannedPrinterProps) {
  const translator = useT();
  const { t, list } = translator;
  const place =
    target.connection === 'network'
      ? target.address || t('reports.preview.no_address')
      : connectionLabel(translator, target);
  return (
    <div className="printer">
      <Checkbox
        label={target.printer_name}
        hint={
          <>
            {place}
            {target.categories.length > 0 && (
              <span title={t('reports.preview.only_hint')}>
                {t('reports.preview.only', { categories: list(target.categories) })}
              </span>
            )}
            {warning}
            {target.reason && <span className="printers-trouble">{sayAgain(translator, target.reason)}</span>}
          </>
        }
        disabled={!target.available}
        checked={selection.chosen && target.available}
        onChange={(chosen) => onChange({ ...selection, chosen })}
      />
      {target.available && (
        <CopiesField
          label={t('reports.preview.copies')}
          value={selection.copies}
          onChange={(copies) => onChange({ ...selection, copies })}
        />
      )}
    </div>
  );
}
