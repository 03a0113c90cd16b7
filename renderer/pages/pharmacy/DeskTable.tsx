import { Icon, type IconType, List, type ListProps, Stack } from '../../kit/index.ts';

type Props<Row> = Pick<ListProps<Row>, 'columns' | 'rowActions'> & {
  title: string;
  icon: IconType;
  rows: readonly Row[];
  /** Stands in for a table without rows. Without it, nothing is shown then. */
  none?: string;
};

const LONG_TABLE = 50;

/** One of several short tables on a tab, under its heading. */
export function DeskTable<Row extends object>({ title, icon, rows, none, ...list }: Props<Row>) {
  if (rows.length === 0 && !none) return null;
  return (
    <Stack gap="s" className="pharmacy-table">
      <h2>
        <Icon icon={icon} /> {title}
      </h2>
      {rows.length === 0 ? (
        <p className="pharmacy-note">{none}</p>
      ) : (
        <List
          {...list}
          label={title}
          rows={rows}
          empty={{ icon, title }}
          pagedAs={rows.length > LONG_TABLE ? 'pharmacy-desk' : undefined}
        />
      )}
    </Stack>
  );
}
