/*
 * Lists the consignments and opens one in a drawer when its row is chosen. The parent decides
 * through adding whether the form for a new consignment shows, while the opened row is this
 * component's own state. The two are independent of each other.
 */
import { Truck } from 'lucide-react';
import { useState } from 'react';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Badge, List } from '../../kit/index.ts';
import { ConsignmentDrawer } from './ConsignmentDrawer.tsx';
import { SendConsignment } from './SendConsignment.tsx';
import type { TabProps } from './tabs.ts';

export function Consignments({ adding, onCloseAdding }: TabProps) {
  const { t } = useT();
  const consignments = useQuery('rtw.consignments');
  // Null means that no drawer is open. The drawer gets just the id, not the row, and is unmounted
  // on closing, whereas SendConsignment is always rendered and merely told whether it is open,
  // because it keeps its half-filled lines.
  const [openId, setOpenId] = useState<number | null>(null);
  return (
    <>
      <List
        label={t('fashion.rtw.with_partners')}
        query={consignments}
        rows={consignments.data}
        pagedAs="rtw.consignments"
        onOpen={({ id }) => setOpenId(id)}
        columns={[
          {
            title: t('fashion.rtw.consignment'),
            field: 'consignment_no',
            as: 'code',
            // Over-reporting wins over the status: a settled consignment with over_reported set
            // shows the bad badge and not the settled one. An open one without it shows its number
            // alone.
            cell: ({ consignment_no, status, over_reported }) => (
              <>
                {consignment_no}{' '}
                {over_reported ? (
                  <Badge tone="bad">{t('fashion.rtw.over_reported')}</Badge>
                ) : (
                  status !== 'open' && <Badge tone="ok">{t('fashion.rtw.settled')}</Badge>
                )}
              </>
            ),
          },
          { title: t('fashion.rtw.partner'), field: 'partner_name', phone: 'bare' },
          { title: t('fashion.rtw.sent'), field: 'sent_at', as: 'date' },
          { title: t('fashion.rtw.still_with_them'), field: 'with_partner', as: 'number' },
          { title: t('fashion.rtw.sold'), field: 'sold_value', as: 'money' },
        ]}
        empty={{
          icon: Truck,
          title: t('fashion.rtw.no_consignment'),
          message: t('fashion.rtw.no_consignment_message'),
        }}
      />
      <SendConsignment open={adding} onClose={onCloseAdding} />
      {openId !== null && <ConsignmentDrawer id={openId} onClose={() => setOpenId(null)} />}
    </>
  );
}
