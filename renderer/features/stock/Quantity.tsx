import { number } from '../../core/formatting.ts';
import { classes } from '../../kit/index.ts';
import './stock.css';

export type QuantityProps = {
  value: number;
  tone?: 'ok' | 'warn' | 'bad';
  /** Also a rise then has its sign. */
  signed?: boolean;
};

/** A quantity of stock. In right-to-left text its sign stays in front of it. */
export function Quantity({ value, tone, signed }: QuantityProps) {
  return (
    <bdi dir="ltr" className={classes('quantity', tone)}>
      {signed && value > 0 && '+'}
      {number(value)}
    </bdi>
  );
}
