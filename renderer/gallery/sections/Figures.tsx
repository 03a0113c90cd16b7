/*
 * Shows the kit's stat tiles in several tones, then a card header with a row of tags. The first
 * tile reads the one piece of state and the second raises it when clicked; the other figures are
 * fixed text.
 */
import { useState } from 'react';
import { Button, Card, CardHeader, Stat, Tag } from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

export function FiguresSection({ lang }: { lang: Language }) {
  const w = words(lang);
  // Kept as a number and given two decimals on display, so it starts as $1240.50, and one click on
  // the second tile adds 12 to make $1252.50.
  const [sales, setSales] = useState(1240.5);
  return (
    <>
      <Specimen title="Figures">
        <div className="gallery-columns">
          <Stat label={w.sales} value={`$${sales.toFixed(2)}`} foot={w.salesFoot} motif />
          <Stat label={w.sales} value="84" tone="ok" onClick={() => setSales(sales + 12)} />
          <Stat label={w.sales} value="3" tone="bad" foot={w.salesFoot} onClick={() => {}} pressed />
          <Stat label={w.sales} value="$9,999,999,999.00" tone="warn" />
        </div>
      </Specimen>
      <Specimen title="Cards and labels">
        <Card>
          <CardHeader title={w.shop} sub={w.emptyText} action={<Button size="sm">{w.more}</Button>} />
          <div className="row" data-gap="s">
            {(['accent', 'ok', 'warn', 'bad', 'info', 'neutral'] as const).map((tone) => (
              <Tag key={tone} tone={tone}>
                {w.groceries}
              </Tag>
            ))}
          </div>
        </Card>
      </Specimen>
    </>
  );
}
