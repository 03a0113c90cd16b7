/*
 * Lists the bills that styles are made from and opens the editor for a new or an existing one. The
 * rows come from one query, and each row's nested cost object feeds the cost, suggested price,
 * selling price and margin cells. Two rights shape the page: managing production adds the button
 * for a new bill, and seeing costs adds three of the columns. The editor is mounted only while the
 * edited state is set, and closing it clears that state.
 */
import { Factory, Plus } from 'lucide-react';
import { useState } from 'react';
import { useApp, useSeesCost } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { marginText, priceText, useMakingT } from '../../features/making/index.ts';
import { PageActions } from '../../features/page/index.ts';
import { Button, List, Tag } from '../../kit/index.ts';
import { BomEditor } from './BomEditor.tsx';

export function Boms() {
  const { t } = useMakingT();
  const mayManage = useApp((app) => app.can('production.manage'));
  // Without this right the cost, suggested price and margin columns become false in the column
  // array. The selling price stays for everyone, although its cell reads the same cost object.
  const seesCost = useSeesCost();
  const boms = useQuery('production.boms');
  // Three states in one: null shows no editor, { id: null } opens it for a new bill, and { id: 7 }
  // opens bill 7. The list hands over the opened row itself, so rows must carry an id, the only
  // field read from them here.
  const [edited, setEdited] = useState<{ id: number | null } | null>(null);

  return (
    <>
      {mayManage && (
        <PageActions>
          <Button variant="primary" icon={Plus} onClick={() => setEdited({ id: null })}>
            {t('fashion.production.new_bill')}
          </Button>
        </PageActions>
      )}
      <List
        label={t('fashion.production.boms')}
        query={boms}
        rows={boms.data}
        onOpen={setEdited}
        columns={[
          {
            title: t('fashion.production.col.style'),
            field: 'product_name',
            // The two flags are numbers and are compared with 1. A plain 0 in front of && would be
            // printed by React.
            cell: ({ product_name, is_composite, is_replaced }) => (
              <>
                {product_name} {is_composite === 1 && <Tag>{t('fashion.production.sub_assembly')}</Tag>}{' '}
                {is_replaced === 1 && <Tag tone="warn">{t('fashion.production.replaced_bill')}</Tag>}
              </>
            ),
          },
          seesCost && {
            title: t('fashion.production.col.costs'),
            as: 'money',
            phone: 'end',
            cell: ({ cost }) => money(cost.unit_cost),
            sortValue: ({ cost }) => cost.unit_cost,
          },
          seesCost && {
            title: t('fashion.production.col.suggested'),
            as: 'money',
            cell: ({ cost }) => money(cost.suggested_price),
            sortValue: ({ cost }) => cost.suggested_price,
          },
          {
            title: t('fashion.production.sells_at'),
            field: 'selling_price',
            as: 'money',
            cell: ({ cost }) => priceText(cost),
          },
          seesCost && {
            title: t('fashion.production.col.margin'),
            as: 'number',
            cell: ({ cost }) => <bdi dir="ltr">{marginText(cost)}</bdi>,
            // Sorting uses the raw percentage, because the cell shows finished text.
            sortValue: ({ cost }) => cost.actual_margin_percent,
            // A missing margin counts as 0 and is not marked. So -3 is bad, while 0 and null stay
            // neutral.
            tone: ({ cost }) => (cost.actual_margin_percent ?? 0) < 0 && 'bad',
          },
        ]}
        empty={{
          icon: Factory,
          title: t('fashion.production.no_bills'),
          message: t('fashion.production.no_bills_message'),
        }}
      />
      {edited && <BomEditor id={edited.id} onClose={() => setEdited(null)} />}
    </>
  );
}
