/*
 * Shows a product's picture with buttons to choose, change or remove it. The path belongs to the
 * parent: choosing reports the new path through onChange and removing reports null, and the
 * picture changes when the parent passes the new value back.
 */
import { ImagePlus, X } from 'lucide-react';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { Button, IconButton, ProductThumb, useAttempt, useSurface, useToast } from '../../kit/index.ts';

type Props = { path: string | null; onChange: (path: string | null) => void };

/** The picture of a product, chosen from files or taken with the camera. */
export function ProductPicture({ path, onChange }: Props) {
  const { t } = useT();
  const { isPhone } = useSurface();
  const { push } = useToast();
  const { busy, attempt } = useAttempt();

  // Runs inside attempt, which supplies the busy flag for the button and the message for a failed
  // call.
  const choose = () =>
    attempt(
      async () => {
        const chosen = await call('app.selectImage', { name: 'product' });
        // Three outcomes are told apart: a path is passed on, an unsupported device gets a
        // warning, and a supported one that returns no path leaves the present picture alone.
        if (chosen.path) onChange(chosen.path);
        else if (!chosen.supported) {
          push({
            title: t('products.form.not_available'),
            body: t('products.form.not_available_body'),
            level: 'warning',
          });
        }
      },
      { failed: t('products.form.image_failed') },
    );

  return (
    <div className="product-picture">
      <ProductThumb path={path} size={isPhone ? 44 : 92} alt={t('products.form.picture')} zoomable />
      <Button type="button" size="sm" icon={ImagePlus} loading={busy} onClick={choose}>
        {t(path ? 'products.form.change_picture' : 'products.form.choose_picture')}
      </Button>
      {path && (
        <IconButton icon={X} label={t('products.form.remove_picture')} onClick={() => onChange(null)} />
      )}
    </div>
  );
}
