import { classes } from '../../kit/index.ts';

/** One labelled value inside a `<dl className="figures">`. */
export function Figure({ label, value, strong }: { label: string; value: string; strong?: boolean }) {
  return (
    <div className={classes('figure', strong && 'strong')}>
      <dt>{label}</dt>
      <dd>{value}</dd>
    </div>
  );
}
