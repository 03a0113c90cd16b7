import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { ProductListRow } from '../../../main/services/catalogue/records.ts';
import type { MessageDescriptor } from '../../../shared/i18n/descriptor.ts';
import { say } from '../../../shared/i18n/say.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { errorMessage } from '../../core/refusals.ts';
import { Typeahead, useDebounced, useToast } from '../../kit/index.ts';
import { QuickProductDialog } from '../quickCreate/index.ts';
import { hasCode, looksLikeCode, type PickedProduct, picked, productByCode } from './productByCode.ts';
import { useVariantChoice } from './useVariantChoice.tsx';

export type ProductPickerProps = {
  onPick: (pick: PickedProduct) => void;
  /** Looks up what the screen needs to know of a pick besides. */
  complete?: (pick: PickedProduct) => Promise<PickedProduct>;
  /** The product is meant with all its variants, so none is asked for. */
  wholeProduct?: boolean;
  /** Offers to create what was not found, to those who may: to buy it or to sell it. */
  allowCreate?: 'buy' | 'sell';
  /** Products that are not offered, nor taken from a scan. */
  exclude?: (product: ProductListRow) => boolean;
  /** Why a product that was found can't be taken, or null. */
  refuse?: (product: ProductListRow) => MessageDescriptor | null;
  /** After the SKU of each result: a price, the stock. */
  detail?: (product: ProductListRow) => ReactNode;
  /** Hears which products are found, whenever they change. */
  onResults?: (productIds: number[]) => void;
  placeholder?: string;
  emptyText?: string;
  minChars?: number;
  limit?: number;
  autoFocus?: boolean;
};

/** Finds a product by name, SKU or scanned barcode, and is then ready for the next one. */
export function ProductPicker(props: ProductPickerProps) {
  const { exclude, minChars = 1, limit = 12 } = props;
  const translator = useT();
  const { t } = translator;
  const { push } = useToast();
  const mayCreate = useApp((app) => app.can('product.create')) && props.allowCreate;
  const mayUseTill = useApp((app) => app.can('pos.use'));
  const box = useRef<HTMLInputElement>(null);
  const [text, setText] = useState('');
  const [unknownCode, setUnknownCode] = useState('');
  const [newName, setNewName] = useState<string | null>(null);

  const typed = text.trim();
  const asked = useDebounced(typed);
  const found = useQuery(
    'products.search',
    { q: asked, limit },
    { enabled: asked.length >= minChars, keepPrevious: true },
  );
  const current = asked === typed && !found.loading;
  const results =
    typed && asked && !found.error ? found.data?.filter((product) => !exclude?.(product)) : undefined;

  // Lookups end in the background, so each pick goes to the newest callback and is drawn before the next one comes.
  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
  });
  const resultIds = JSON.stringify(results?.map(({ id }) => id) ?? []);
  useEffect(() => latest.current.onResults?.(JSON.parse(resultIds)), [resultIds]);
  const hand = (pick: PickedProduct) => flushSync(() => latest.current.onPick(pick));
  const deliver = (pick: PickedProduct) =>
    props.complete ? void props.complete(pick).then(hand, fail) : hand(pick);
  /** The next scan is on its way, so this one is named. */
  const fail = (failure: unknown) =>
    push({
      level: 'error',
      title: t('common.product_picker.not_added', { code: typed }),
      body: errorMessage(failure),
    });

  const variantChoice = useVariantChoice(deliver);

  function take(pick: PickedProduct) {
    const refusal = latest.current.refuse?.(pick.product);
    if (refusal) push({ level: 'warning', title: say(refusal, translator) });
    else if (props.wholeProduct) deliver(pick);
    else variantChoice.take(pick);
  }

  function choose(product: ProductListRow) {
    setText('');
    take(picked(product));
  }

  /** `only` is the one product that the list offers for the code, which may be a pack's or a variant's. */
  async function lookUp(code: string, only?: ProductListRow) {
    // The next scan may begin before this one is answered.
    if (looksLikeCode(code)) setText('');
    const pick = await productByCode(code, mayUseTill);
    if (pick && !latest.current.exclude?.(pick.product)) {
      setText((now) => (now.trim() === code && !looksLikeCode(code) ? '' : now));
      return take({ ...pick, scanned: true });
    }
    if (only) return choose(only);
    if (!looksLikeCode(code)) return;
    push({ level: 'warning', title: t('common.product_picker.empty', { query: code }) });
    if (box.current?.value !== '') return;
    // Back in the box to be corrected, and selected so that the next scan replaces it.
    flushSync(() => {
      setText(code);
      setUnknownCode(code);
    });
    if (document.activeElement === box.current) box.current.select();
  }

  /** Enter takes the marked row only from a list that answers the text in the box; a scanner is faster than that. */
  function onEnter(_: string, scanned: boolean): boolean {
    if (typed === '') return true;
    const listed = current ? (results ?? []) : [];
    const exact = listed.find((product) => hasCode(product, typed));
    if (exact) choose(exact);
    else if (listed.length === 1 && looksLikeCode(typed)) lookUp(typed, listed[0]).catch(fail);
    else if (!scanned && current && (listed.length > 0 || !looksLikeCode(typed) || typed === unknownCode))
      return false;
    else lookUp(typed).catch(fail);
    return true;
  }

  return (
    <>
      <Typeahead
        ref={box}
        autoFocus={props.autoFocus}
        value={text}
        onChange={setText}
        minChars={minChars}
        placeholder={props.placeholder ?? t('common.product_picker.placeholder')}
        results={found.error ? [] : results}
        loading={!current}
        emptyText={found.error ?? props.emptyText ?? t('common.product_picker.empty', { query: typed })}
        itemKey={(product) => product.id}
        renderItem={(product) => (
          <>
            {product.name}
            <small>
              <bdi>{product.sku}</bdi>
              {product.sku && props.detail && ' · '}
              {props.detail?.(product)}
            </small>
          </>
        )}
        onPick={choose}
        onEnter={onEnter}
        onCreate={mayCreate ? setNewName : undefined}
        createLabel={(name) => t('common.quick_create.new_product', { name })}
      />
      {variantChoice.question}
      {mayCreate && (
        <QuickProductDialog
          purpose={mayCreate}
          open={newName !== null}
          initialName={newName ?? ''}
          onClose={() => setNewName(null)}
          onCreated={(product) => {
            setText('');
            props.onPick(picked(product));
          }}
        />
      )}
    </>
  );
}
