import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, Row, Section, Textarea, useAttempt, useToast } from '../../kit/index.ts';

const NAMED = 8;

/** The serial numbers of a product that are on the shelf. */
export function SerialEditor({ productId }: { productId: number }) {
  const { t } = useT();
  const { push } = useToast();
  const mayEdit = useApp((app) => app.can('product.edit'));
  const { busy, attempt } = useAttempt();
  const available = useQuery('serials.available', { product_id: productId });
  const [typed, setTyped] = useState('');
  const serials = available.data?.map((item) => item.serial) ?? [];
  const named = serials.slice(0, NAMED).join(', ') + (serials.length > NAMED ? '…' : '');

  const register = () =>
    attempt(
      async () => {
        const { added } = await call('serials.register', {
          product_id: productId,
          serials: readSerials(typed),
        });
        push({ title: t('products.serials.registered', { count: added }), level: 'success' });
        setTyped('');
      },
      { failed: t('products.serials.could_not_register') },
    );

  return (
    <Section
      title={t('products.serials.title')}
      hint={
        serials.length > 0
          ? t('products.serials.in_stock', { count: serials.length, list: named })
          : t('products.serials.none')
      }
    >
      {mayEdit && (
        <>
          <Textarea
            rows={3}
            aria-label={t('products.serials.input_label')}
            placeholder={t('products.serials.placeholder')}
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
          />
          <Row>
            <Button type="button" loading={busy} disabled={!typed.trim()} onClick={register}>
              {t('products.serials.register')}
            </Button>
          </Row>
        </>
      )}
    </Section>
  );
}

/** One to a line, or with commas or semicolons between. */
function readSerials(text: string): string[] {
  return text
    .split(/[\n\r,;]+/)
    .map((serial) => serial.trim())
    .filter(Boolean);
}
