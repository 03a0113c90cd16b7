/*
 * Shows the looks as cards with a picture, a garment type and a starting price. Whoever has the
 * product.edit permission also gets a form above them to add a look and a button on the card to
 * remove it. Both changes go through rtw.saveLook: without an id it adds, with an id and the
 * remove flag it takes away. Loaded hands the looks down once the query has them, and the add form
 * sits outside it, so it doesn't wait for the list.
 */
import { Plus, Tags, Trash2 } from 'lucide-react';
import type { Look } from '../../../main/services/readyToWear/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dotted, money } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { PictureButton } from '../../features/atelier/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import {
  Card,
  EmptyState,
  Form,
  IconButton,
  Loaded,
  logoSrc,
  MoneyField,
  minorUnits,
  SaveButton,
  TextField,
  type TypedAmount,
  useAttempt,
  useForm,
} from '../../kit/index.ts';
import './readyToWear.css';

export function Lookbook() {
  const { t } = useMakingT();
  const mayEdit = useApp((app) => app.can('product.edit'));
  const query = useQuery('rtw.lookbook', { all: true });
  return (
    <>
      {mayEdit && <AddLook />}
      <Loaded query={query}>
        {(looks) =>
          looks.length === 0 ? (
            <Card>
              <EmptyState
                icon={Tags}
                title={t('fashion.rtw.no_looks')}
                message={t('fashion.rtw.no_looks_message')}
              />
            </Card>
          ) : (
            <div className="looks">
              {looks.map((look) => (
                <LookCard key={look.id} look={look} mayEdit={mayEdit} />
              ))}
            </div>
          )
        }
      </Loaded>
    </>
  );
}

function AddLook() {
  const { t } = useMakingT();
  // Price and picture start as null, which stands for not given, while the two texts start empty
  // because their fields hold strings.
  const form = useForm({
    initial: () => ({
      title: '',
      garment_type: '',
      price: null as TypedAmount,
      image_path: null as string | null,
    }),
    // The typed price is taken out of the rest and sent as price_from in minor units; the other
    // values go as they are. LookCard reads the same price_from back.
    save: ({ price, ...look }) => call('rtw.saveLook', { ...look, price_from: minorUnits(price) }),
    failed: t('fashion.materials.add_failed'),
    // The card stays on the page after saving, so the fields are emptied for the next look.
    onSaved: (): void => form.reset(),
  });
  // A title of nothing but spaces counts as empty. Both the form and its button get this answer.
  const canSave = form.values.title.trim() !== '';
  return (
    <Card>
      <Form form={form} canSave={canSave}>
        <div className="field-bar">
          <TextField
            {...form.field('title')}
            label={t('fashion.rtw.look')}
            placeholder={t('fashion.rtw.look_placeholder')}
            maxLength={120}
          />
          <TextField {...form.field('garment_type')} label={t('fashion.atelier.garment')} maxLength={80} />
          <MoneyField {...form.field('price')} label={t('fashion.rtw.from')} />
          <PictureButton
            prefix="look"
            size="base"
            value={form.values.image_path}
            onChange={(image_path) => form.set({ image_path })}
            addLabel={t('fashion.rtw.choose_picture')}
            addedLabel={t('fashion.rtw.picture_chosen')}
          />
          <SaveButton form={form} icon={Plus} disabled={!canSave}>
            {t('fashion.rtw.add_look')}
          </SaveButton>
        </div>
      </Form>
    </Card>
  );
}

function LookCard({ look, mayEdit }: { look: Look; mayEdit: boolean }) {
  const { t } = useMakingT();
  const { busy, attempt } = useAttempt();
  const { id, title, image_path, garment_type, price_from } = look;
  // The flag turns the save into a removal of the look with this id. The button is disabled while
  // the attempt runs, so a second click doesn't send it again.
  const remove = () =>
    attempt(() => call('rtw.saveLook', { id, title, remove: true }), {
      failed: t('common.state.did_not_work'),
    });
  // A price_from of 0 means that no price was given, so this is false and no "from" text is made.
  const price = price_from > 0 && t('fashion.rtw.price_from', { price: money(price_from) });
  return (
    <Card padded={false} className="look">
      {image_path ? (
        <img className="look-picture" src={logoSrc(image_path)} alt={title} loading="lazy" />
      ) : (
        <div className="look-picture">{t('fashion.rtw.no_picture')}</div>
      )}
      <div className="look-caption">
        <div>
          <strong>{title}</strong>
          <small className="muted">{dotted(garment_type, price)}</small>
        </div>
        {mayEdit && (
          <IconButton
            icon={Trash2}
            label={t('fashion.measure.remove', { label: title })}
            disabled={busy}
            onClick={remove}
          />
        )}
      </div>
    </Card>
  );
}
