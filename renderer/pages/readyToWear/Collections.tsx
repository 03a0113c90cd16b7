/*
 * Lists the collections, inactive ones included, and opens a drawer to read one or a dialog to
 * create or edit one. Reading is tracked by id, because the drawer loads its own report, while the
 * editor is given the whole record. Creating is steered from outside through adding and
 * onCloseAdding.
 */
import { Tags } from 'lucide-react';
import { useState } from 'react';
import type { Collection } from '../../../main/services/readyToWear/records.ts';
import { date } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { useMakingT } from '../../features/making/index.ts';
import { List, Tag, useEditedRow } from '../../kit/index.ts';
import { CollectionDrawer } from './CollectionDrawer.tsx';
import { CollectionEditor } from './CollectionEditor.tsx';
import type { TabProps } from './tabs.ts';

export function Collections({ adding, onCloseAdding }: TabProps) {
  const { t } = useMakingT();
  const collections = useQuery('rtw.collections', { includeInactive: true });
  const [openId, setOpenId] = useState<number | null>(null);
  const [edited, setEdited] = useEditedRow(collections.data);

  // Closes the drawer before the editor opens, so the two do not lie on top of each other. Closing
  // the editor therefore leads back to the list.
  function edit(collection: Collection) {
    setOpenId(null);
    setEdited(collection);
  }

  return (
    <>
      <List
        label={t('fashion.rtw.title')}
        query={collections}
        rows={collections.data}
        onOpen={({ id }) => setOpenId(id)}
        columns={[
          {
            title: t('fashion.rtw.collection'),
            field: 'name',
            // The bdi element keeps a name in another writing direction from disturbing the season
            // and the tag beside it.
            cell: ({ name, season, is_active }) => (
              <>
                <bdi>{name}</bdi> {season && <span className="muted">· {season} </span>}
                {!is_active && <Tag>{t('fashion.measure.off')}</Tag>}
              </>
            ),
          },
          { title: t('fashion.rtw.launch'), field: 'launch_date', as: 'date' },
          {
            title: t('fashion.rtw.markdowns'),
            sort: false,
            // Joins the steps into one text. Without steps the join gives an empty string, which
            // falls through to the word for none.
            cell: ({ markdowns }) =>
              markdowns
                .map(({ percent, starts_on }) =>
                  t('fashion.rtw.markdown_from', { percent, date: date(starts_on) }),
                )
                .join(', ') || t('fashion.rtw.none'),
            // Mutes the cell in the same case in which it shows the word for none.
            tone: ({ markdowns }) => markdowns.length === 0 && 'muted',
          },
          { title: t('fashion.rtw.styles'), field: 'styles', as: 'number' },
          { title: t('fashion.rtw.in_stock'), field: 'units', as: 'number' },
        ]}
        empty={{ icon: Tags, title: t('fashion.rtw.empty_title'), message: t('fashion.rtw.empty_message') }}
      />
      {openId !== null && <CollectionDrawer id={openId} onEdit={edit} onClose={() => setOpenId(null)} />}
      {adding && <CollectionEditor onClose={onCloseAdding} />}
      {edited && <CollectionEditor collection={edited} onClose={() => setEdited(null)} />}
    </>
  );
}
