/*
 * Draws a card for each trade, with its motif above the name that selects it.
 */
import { Card } from '../../kit/index.ts';
import { Motif } from '../../theme/Motif.tsx';
import type { Language } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

/**
 * Split at single spaces: a doubled space would add a card without a type, and a repeated name
 * would give two cards the same key.
 */
const types =
  'supermarket mall pharmacy restaurant cafe bar fastfood bakery laundry tailoring repair phone_repair auto_workshop warehouse distributor salon spa service bookshop hardware furniture manufacturer gym general';

export function DrawingsSection(_props: { lang: Language }) {
  return (
    <Specimen title="Drawings of the trades">
      <div className="gallery-drawings">
        {types.split(' ').map((type) => (
          <Card key={type} className="motif-host">
            <Motif type={type} />
            {type}
          </Card>
        ))}
      </div>
    </Specimen>
  );
}
