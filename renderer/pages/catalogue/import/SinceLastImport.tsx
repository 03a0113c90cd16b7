/*
 * Asks the questions that arise when a file disagrees with goods already in the shop: whether
 * renamed goods are the same, whether something was set back, and whether changes made here are
 * kept. Each field takes its answer from the parent and reports a new one through `onChange`.
 * Below the choices stand the names concerned, cut to a fixed number, so the texts remain short
 * for a large file.
 */
import type { ChangedHere, RenamedGoods } from '../../../../main/services/catalogue/imports/records.ts';
import { fromTo, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { EitherField } from '../../../kit/index.ts';
import { FIELDS } from './fields.ts';

/** The goods that a corrected file may call otherwise. They would be there twice. */
export type AskedNames = { goods: readonly RenamedGoods[]; are_same: boolean };

/**
 * Limits the names only; the label of the renamed goods still counts all of them.
 */
const NAMES_SHOWN = 20;

/**
 * `asked` is null until the person has chosen, which leaves both options unselected. The answer
 * goes back together with the goods it was given for.
 */
type RenamedProps = {
  goods: readonly RenamedGoods[];
  asked: AskedNames | null;
  onChange: (asked: AskedNames) => void;
};

export function RenamedField({ goods, asked, onChange }: RenamedProps) {
  const { t } = useT();
  const names = goods.slice(0, NAMES_SHOWN).map(({ former, now }) => fromTo(former, now));
  return (
    <>
      <EitherField
        label={t('products.import.renamed', { count: goods.length })}
        options={[
          [true, t('products.import.renamed_same')],
          [false, t('products.import.renamed_new')],
        ]}
        value={asked?.are_same ?? null}
        onChange={(are_same) => onChange({ goods, are_same })}
      />
      <p className="import-words">{names.join(', ')}</p>
    </>
  );
}

type ChangedRows = { rows: readonly { name: string; changed_here?: ChangedHere }[] };
/**
 * `value` is null while unanswered, and the changed names are listed only that long.
 */
type SetBackProps = ChangedRows & { value: boolean | null; onChange: (setBack: boolean) => void };

/** Asks what only the person knows: the file before the last import and one in which a sale has ended say the same. */
export function SetBackField({ rows, value, onChange }: SetBackProps) {
  const { t } = useT();
  return (
    <>
      <EitherField
        label={t('products.import.set_back')}
        options={[
          [true, t('products.import.set_back_yes')],
          [false, t('products.import.set_back_no')],
        ]}
        value={value}
        onChange={onChange}
      />
      {value === null && <ChangedNames rows={rows} />}
    </>
  );
}

/**
 * Unlike the question of setting back, `keeps` has an answer from the start, and the names stay
 * listed whatever is chosen.
 */
type ChangedHereProps = ChangedRows & { count: number; keeps: boolean; onChange: (keeps: boolean) => void };

export function ChangedHereField({ count, rows, keeps, onChange }: ChangedHereProps) {
  const { t } = useT();
  return (
    <>
      <EitherField
        label={t('products.import.changed_here', { count })}
        hint={t('products.import.changed_hint')}
        options={[
          [true, t('products.import.changed_keep')],
          [false, t('products.import.changed_replace')],
        ]}
        value={keeps}
        onChange={onChange}
      />
      <ChangedNames rows={rows} />
    </>
  );
}

/** Tells of the first ones what the file would change. */
function ChangedNames({ rows }: ChangedRows) {
  const { tk } = useT();
  // Rows without `changed_here` drop out here, before the limit is applied, so they take up none
  // of the places.
  const goods = rows.flatMap(({ name, changed_here }) => (changed_here ? { name, ...changed_here } : []));
  const words = goods.slice(0, NAMES_SHOWN).map(({ name, columns, here, in_file }) => {
    const amount = (price: number | null | undefined) => (price == null ? '—' : money(price));
    const changes = columns.map((column) => {
      const price = column as keyof typeof here;
      const label = tk(`products.form.${FIELDS[column] ?? column}`, undefined, column);
      // Only prices have amounts in `here`. Any other column is named by its label alone, while a
      // price adds what it is here and what the file has, with a dash for none.
      return price in here ? `${label} ${fromTo(amount(here[price]), amount(in_file[price]))}` : label;
    });
    return changes.length > 0 ? `${name} (${changes.join(', ')})` : name;
  });
  return <p className="import-words">{words.join(', ')}</p>;
}
