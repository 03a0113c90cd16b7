import { percent } from '../../core/formatting.ts';

/** A difference from the plan: "+4.5%", "-2%". */
export function SignedPercent({ value }: { value: number }) {
  return <bdi dir="ltr">{`${value > 0 ? '+' : ''}${percent(value)}`}</bdi>;
}
