/*
 * Lists the fabrics returned by one query, with the client, the garment and the order each belongs
 * to. It is read-only: the rows have no open action and the page offers no filters, so the query
 * result alone drives the table.
 */
import { Layers } from 'lucide-react';
import { dotted } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { useMakingT } from '../../features/making/index.ts';
import { List, logoSrc, ZoomableImage } from '../../kit/index.ts';
import './materials.css';

export function ClientFabrics() {
  const { t } = useMakingT();
  const fabrics = useQuery('atelier.clientFabrics');
  return (
    <>
      <p className="muted">{t('fashion.materials.client_cloth_note')}</p>
      <List
        label={t('fashion.materials.client_cloth')}
        query={fabrics}
        rows={fabrics.data}
        empty={{
          icon: Layers,
          title: t('fashion.materials.none_in_house'),
          message: t('fashion.materials.none_in_house_message'),
        }}
        columns={[
          { title: t('fashion.col.client'), field: 'client_name' },
          {
            title: t('fashion.materials.fabric'),
            field: 'description',
            // The photo is optional, and a missing colour or a quantity of zero adds nothing to
            // the line. The description goes to the zoomable wrapper as its alternative text, so
            // the inner image has an empty one and is not read out twice.
            cell: ({ photo, description, colour, quantity: qty }) => (
              <span className="client-fabric">
                {photo && (
                  <ZoomableImage src={logoSrc(photo)} alt={description ?? ''}>
                    <img src={logoSrc(photo)} alt="" />
                  </ZoomableImage>
                )}
                {dotted(description, colour, qty && t('fashion.materials.yd', { qty }))}
              </span>
            ),
          },
          { title: t('fashion.atelier.for'), field: 'garment_type', sub: (row) => row.order_no },
          { title: t('fashion.materials.since'), field: 'order_date', as: 'date', phone: 'end' },
        ]}
      />
    </>
  );
}
