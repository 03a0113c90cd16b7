/*
 * Shows one collection's sales figures, its price state and its styles, and lets those with the
 * right to edit change which styles belong. The rtw.collection report feeds the whole drawer.
 * Taking a style out and picking a new one both go through rtw.assignStyles at once, with no save
 * step, and differ in the collection_id they send: null to take out, this collection's id to add.
 * Editing the collection itself is handed to the caller through onEdit.
 */
import { Printer } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { Collection, CollectionStyle } from '../../../main/services/readyToWear/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, money, number } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { ProductPicker } from '../../features/catalogue/index.ts';
import {
  Button,
  Columns,
  Drawer,
  Input,
  LineItems,
  Section,
  Stack,
  Stat,
  useAttempt,
} from '../../kit/index.ts';
import './readyToWear.css';
import { useMakingT } from '../../features/making/index.ts';

type Props = { id: number; onEdit: (collection: Collection) => void; onClose: () => void };

/** How a collection sells, and which styles belong to it. */
export function CollectionDrawer({ id, onEdit, onClose }: Props) {
  const { t } = useMakingT();
  const navigate = useNavigate();
  // Two separate rights: this one governs the footer, the removal of styles and the adding of
  // them, while the next one governs just the revenue figure.
  const mayEdit = useApp((app) => app.can('product.edit'));
  const seesTakings = useApp((app) => app.can('dashboard.view_all'));
  const report = useQuery('rtw.collection', { id }).data;
  // Nothing is drawn until the report is there. The return has to stay below the hooks, which
  // React needs to run in the same order on each render.
  if (!report) return null;

  const { collection, styles, totals } = report;
  const { launch_date, markdown_now } = collection;
  const footer = mayEdit && (
    <>
      <Button icon={Printer} onClick={() => navigate('/labels')}>
        {t('fashion.rtw.print_tags')}
      </Button>
      <Button variant="primary" onClick={() => onEdit(collection)}>
        {t('fashion.rtw.edit_collection')}
      </Button>
    </>
  );
  return (
    <Drawer size="lg" title={collection.name} footer={footer} onClose={onClose}>
      <Stack>
        <Columns least={130} gap="s" className="collection-figures">
          <Stat label={t('fashion.rtw.sold')} value={number(totals.sold)} />
          <Stat label={t('fashion.rtw.in_stock')} value={number(totals.on_hand)} />
          {seesTakings && <Stat label={t('fashion.rtw.taken')} value={money(totals.revenue)} />}
          <Stat label={t('fashion.rtw.sell_through')} value={`${totals.sell_through}%`} />
        </Columns>
        <p className="muted">
          {launch_date && `${t('fashion.rtw.launched', { date: date(launch_date) })} `}
          {markdown_now > 0
            ? t('fashion.rtw.markdown_today', { percent: markdown_now })
            : t('fashion.rtw.full_price')}
        </p>
        <div className="collection-styles">
          <Styles styles={styles} mayEdit={mayEdit} />
        </div>
        {mayEdit && <AddStyle collectionId={id} />}
      </Stack>
    </Drawer>
  );
}

/**
 * The rows come straight from the report and are not copied into state, so a removal shows once
 * the report brings new styles.
 */
function Styles({ styles, mayEdit }: { styles: CollectionStyle[]; mayEdit: boolean }) {
  const { t } = useMakingT();
  const { attempt } = useAttempt();
  // LineItems hands over the lines that remain, whereas the call needs those that went, so the
  // difference is worked out here. With styles 4, 7 and 9 and a kept list of 4 and 9, product_ids
  // is [7]. The comparison is by object identity, so the kept lines must be the same objects as in
  // styles.
  function keepOnly(kept: CollectionStyle[]) {
    const product_ids = styles.filter((style) => !kept.includes(style)).map(({ id }) => id);
    void attempt(() => call('rtw.assignStyles', { collection_id: null, product_ids }), {
      failed: t('common.state.did_not_work'),
    });
  }
  return (
    <LineItems
      label={t('fashion.rtw.styles')}
      lines={styles}
      lineKey={({ id }) => id}
      empty={t('fashion.rtw.no_styles')}
      onChange={mayEdit ? keepOnly : undefined}
      removeLabel={({ name }) => t('fashion.rtw.take_out', { name })}
      columns={[
        {
          header: t('fashion.production.col.style'),
          // A style without a code of its own, be it null or empty, shows its sku instead.
          cell: ({ name, style_code, sku }) => (
            <>
              {name} <code className="muted">{style_code || sku}</code>
            </>
          ),
        },
        { header: t('fashion.rtw.sold'), numeric: true, cell: ({ sold }) => number(sold) },
        { header: t('fashion.rtw.in_stock'), numeric: true, cell: ({ on_hand }) => number(on_hand) },
        {
          header: t('fashion.rtw.sell_through'),
          numeric: true,
          cell: ({ sell_through }) => `${sell_through}%`,
        },
      ]}
    />
  );
}

/** Picking a style adds it at once, so its code is typed first. Without one it keeps the code that it has. */
function AddStyle({ collectionId }: { collectionId: number }) {
  const { t } = useMakingT();
  const { attempt } = useAttempt();
  const [code, setCode] = useState('');

  // The picker's choice arrives here directly, and whatever code stands in the input at that
  // moment goes with it.
  async function add(productId: number) {
    // The codes are keyed by product: "A-12" typed before product 7 is picked gives { 7: 'A-12' }.
    // An empty input sends no map at all.
    const style_codes = code ? { [productId]: code } : undefined;
    const assign = () =>
      call('rtw.assignStyles', { collection_id: collectionId, product_ids: [productId], style_codes });
    // The code is cleared only after a successful attempt, so that it need not be typed again when
    // the adding failed.
    if (await attempt(assign, { failed: t('fashion.materials.add_failed') })) setCode('');
  }

  return (
    <Section title={t('fashion.rtw.add_style')}>
      <div className="add-style">
        <Input
          aria-label={t('fashion.rtw.style_code')}
          placeholder={t('fashion.rtw.style_code')}
          maxLength={40}
          value={code}
          onChange={(event) => setCode(event.target.value)}
        />
        <ProductPicker
          wholeProduct
          limit={8}
          placeholder={t('fashion.rtw.find_style')}
          onPick={({ product }) => add(product.id)}
        />
      </div>
    </Section>
  );
}
