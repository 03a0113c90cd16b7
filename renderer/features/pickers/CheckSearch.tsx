import { useT } from '../../core/language.ts';
import { Button, SearchInput } from '../../kit/index.ts';
import './pickers.css';

type Props<Value> = {
  search: string;
  onSearch: (text: string) => void;
  placeholder: string;
  picked: number;
  total: number;
  /** The values of the items that the search leaves. */
  shown: readonly Value[];
  chosen: readonly Value[];
  onChange: (chosen: Value[]) => void;
};

/** The search bar of a checklist, with its count and a button that chooses or clears all that is shown. */
export function CheckSearch<Value>(props: Props<Value>) {
  const { search, picked, total, shown, chosen, onChange } = props;
  const { t } = useT();
  const searching = search.trim() !== '';
  const allChosen = shown.every((value) => chosen.includes(value));
  const toggleAll = () => onChange(withChosen(chosen, shown, !allChosen));
  return (
    <div className="check-search">
      <SearchInput value={search} onChange={props.onSearch} placeholder={props.placeholder} />
      <span role="status">
        {searching
          ? t('settings.pickers.chosen_shown', { picked, total, shown: shown.length })
          : t('settings.pickers.chosen', { picked, total })}
      </span>
      {shown.length > 0 && (
        <Button type="button" size="sm" variant="subtle" onClick={toggleAll}>
          {t(`settings.pickers.${allChosen ? 'clear' : 'choose'}_${searching ? 'shown' : 'all'}`)}
        </Button>
      )}
    </div>
  );
}

/** The chosen values with these added at the end, or taken out. */
export function withChosen<Value>(chosen: readonly Value[], values: readonly Value[], on: boolean): Value[] {
  return on ? [...new Set([...chosen, ...values])] : chosen.filter((value) => !values.includes(value));
}
