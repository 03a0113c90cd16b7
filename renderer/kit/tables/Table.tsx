import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';
import './table.css';

/**
 * A native table in its own scrolling frame: write `thead`, `tbody` and `td` as usual. Its headers
 * sort by themselves; cells with money, numbers or dates carry a `data-sort-value`. Mark cells of
 * figures with the class "num"; a row that opens something takes `openRow`.
 */
export function Table({ className, ...props }: ComponentProps<'table'>) {
  return (
    <div className="table-frame">
      <table {...props} className={classes('table', className)} />
    </div>
  );
}
