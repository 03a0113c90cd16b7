/*
 * Shows one client's profile form, their attached pictures and the buttons that add more, working
 * from a summary the parent has already loaded. Two paths of data run side by side: the form,
 * including the profile photo, gathers changes and sends them together on save, while attaching or
 * removing a picture calls the main process at once. The pictures come from the summary and are
 * not held in state here, so a new or removed one shows when the parent passes a newer summary.
 * Two separate permissions decide whether the form can be edited and whether pictures can be
 * removed.
 */
import { ImagePlus, Trash2 } from 'lucide-react';
import type { ClientSummary } from '../../../main/services/atelier/measurements/records.ts';
import type { PROFILE_GENDERS } from '../../../shared/fashion/measurements.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { codeWord, usePickImage } from '../../features/atelier/index.ts';
import { type Client, ClientPicker } from '../../features/quickCreate/index.ts';
import {
  Button,
  Card,
  DateField,
  Field,
  Form,
  FormGrid,
  Icon,
  IconButton,
  logoSrc,
  Row,
  SaveButton,
  SelectField,
  Stack,
  TextareaField,
  TextField,
  useAttempt,
  useConfirm,
  useForm,
  ZoomableImage,
} from '../../kit/index.ts';

/**
 * Each pair holds the kind sent with an attachment and the translation key of its button. The
 * const assertion keeps the kinds as literal types, and attach takes its parameter type from them,
 * so a kind added here is accepted there without another edit.
 */
const PICTURE_BUTTONS = [
  ['body', 'fashion.measure.body_photo'],
  ['reference', 'fashion.measure.reference'],
  ['swatch', 'fashion.measure.swatch'],
] as const;

/** What a tailor needs to know of a client, and their pictures. */
export function ClientDetails({ summary: { client, orders, attachments } }: { summary: ClientSummary }) {
  const words = useT();
  const { t } = words;
  const pickImage = usePickImage();
  // This permission makes the form editable and shows the save button. The one below it only
  // decides whether a picture has a remove button, so a user may hold either without the other.
  const mayEdit = useApp((app) => app.can('customer.manage'));
  const mayOrder = useApp((app) => app.can('atelier.order'));
  const confirm = useConfirm();
  const { attempt } = useAttempt();
  // The picker works with a whole Client, but the summary carries only the referrer's id and name,
  // so the other fields are filled with neutral values. They never reach the save, which takes
  // nothing but the id. A referrer whose name is missing is shown under the general word for a
  // client.
  const referrer: Client | null = client.referrer_id
    ? { id: client.referrer_id, name: client.referrer_name ?? t('fashion.col.client'), code: '', phone: null }
    : null;
  // Text that is null in the record becomes an empty string for its input. Gender stays null on
  // purpose, because null is the value of the "not said" option in the select below.
  const form = useForm({
    initial: {
      whatsapp: client.whatsapp ?? '',
      gender: client.gender as (typeof PROFILE_GENDERS)[number] | null,
      anniversary: client.anniversary ?? '',
      source: client.source ?? '',
      style_preferences: client.style_preferences ?? '',
      body_notes: client.body_notes ?? '',
      photo_path: client.photo_path ?? '',
      referrer,
    },
    // The referrer is taken out of the values because the call expects a referrer_id and not the
    // picker's object. Everything else in the form goes out under its own field name, so a field
    // added to the initial values is sent as well.
    save({ referrer, ...values }) {
      // A save writes the whole customer, so what this form does not show goes back as it is.
      const { id, name, phone, email, address, birthday, notes, credit_limit, customer_group_id } = client;
      const stored = { id, name, phone, email, address, birthday, notes, credit_limit, customer_group_id };
      // A client cannot be their own referrer. If client 7 is picked as the referrer of client 7,
      // null is sent, the same as when the picker is empty; picking client 9 sends 9.
      const referrer_id = referrer && referrer.id !== id ? referrer.id : null;
      // The form's values are spread after the stored ones, so they win should a name ever occur
      // in both. The record keeps is_active as a number while the call is given a boolean, hence
      // the comparison with 1.
      return call('customers.save', { ...stored, is_active: client.is_active === 1, ...values, referrer_id });
    },
    done: t('fashion.measure.client_saved'),
    failed: t('common.toast.could_not_save'),
  });
  const { photo_path } = form.values;

  // The chosen path only goes into the form, which makes it an unsaved change like any other. The
  // heading shows the new photo straight away, but the customer record keeps the old one until the
  // form is saved.
  async function choosePhoto() {
    const path = await pickImage(`client-${client.id}-photo`);
    // Without a path there is nothing to set, and the photo already in the form stays.
    if (path) form.set({ photo_path: path });
  }

  // Unlike the profile photo, an attachment is recorded as soon as its picture is chosen, whether
  // or not the form has unsaved changes. The kind is used twice: in the name given to the image
  // picker, such as client-7-swatch, and in the attachment itself.
  async function attach(kind: (typeof PICTURE_BUTTONS)[number][0]) {
    const path = await pickImage(`client-${client.id}-${kind}`);
    if (!path) return;
    await attempt(
      () => call('atelier.addAttachment', { entity: 'customer', entity_id: client.id, kind, path }),
      {
        failed: t('common.toast.could_not_save'),
      },
    );
  }

  // The word is the attachment's label as shown under the picture, and it becomes the message of
  // the question so the user sees which one is meant. Nothing is called until the question is
  // answered with yes.
  async function remove(id: number, word: string) {
    const title = t('products.form.remove_picture');
    const sure = await confirm({ title, message: word, confirmLabel: t('common.actions.remove') });
    if (!sure) return;
    await attempt(() => call('atelier.removeAttachment', { id }), {
      failed: t('common.toast.could_not_save'),
    });
  }

  // The picture buttons and the save button stand outside the form element. That is why the
  // picture buttons do not depend on the form's read-only state, and why the save button is handed
  // the form explicitly.
  return (
    <Card className="client-details">
      <Stack>
        <Form form={form} readOnly={!mayEdit}>
          <div className="client-heading">
            <button
              type="button"
              aria-label={t(photo_path ? 'fashion.measure.change_photo' : 'fashion.measure.add_photo')}
              onClick={choosePhoto}
            >
              {photo_path ? <img src={logoSrc(photo_path)} alt="" /> : <Icon icon={ImagePlus} size={22} />}
            </button>
            <div>
              <h2>{client.name}</h2>
              <small>
                <bdi>{client.code}</bdi> ·{' '}
                {t('fashion.measure.orders_owes', { count: orders.count, owing: money(orders.owing) })}
              </small>
            </div>
          </div>
          <FormGrid columns={3}>
            <TextField {...form.field('whatsapp')} label="WhatsApp" type="tel" maxLength={40} />
            <SelectField
              {...form.field('gender')}
              label={t('fashion.measure.gender')}
              options={[
                { value: null, label: t('fashion.measure.not_said') },
                { value: 'female', label: t('fashion.measure.female') },
                { value: 'male', label: t('fashion.measure.male') },
                { value: 'other', label: t('fashion.measure.other') },
              ]}
            />
            <DateField
              {...form.field('anniversary')}
              yearsAhead={0}
              label={t('fashion.measure.anniversary')}
            />
            <TextField {...form.field('source')} label={t('fashion.measure.source')} />
          </FormGrid>
          <Field label={t('fashion.measure.referred_by')}>
            <ClientPicker
              value={form.values.referrer}
              onChange={(referrer) => form.set({ referrer })}
              placeholder={t('fashion.measure.referred_placeholder')}
              autoFocus={false}
            />
          </Field>
          <TextField {...form.field('style_preferences')} label={t('fashion.measure.styles')} />
          <TextareaField {...form.field('body_notes')} label={t('fashion.measure.body_notes')} rows={2} />
        </Form>
        {attachments.length > 0 && (
          <Row>
            {attachments.map(({ id, kind, path, caption }) => {
              // One word serves as the figure's caption, as the alternative text when the picture
              // has no caption of its own, and as the name in the remove button and its question.
              const word = codeWord(words, 'fashion.measure.attachment', kind, kind);
              return (
                <figure key={id} className="client-picture">
                  <ZoomableImage src={logoSrc(path)} alt={caption ?? word}>
                    <img src={logoSrc(path)} alt={caption ?? word} />
                  </ZoomableImage>
                  <figcaption>{word}</figcaption>
                  {mayOrder && (
                    <IconButton
                      icon={Trash2}
                      label={`${t('products.form.remove_picture')}: ${word}`}
                      onClick={() => remove(id, word)}
                    />
                  )}
                </figure>
              );
            })}
          </Row>
        )}
        <Row>
          {PICTURE_BUTTONS.map(([kind, label]) => (
            <Button key={kind} type="button" size="sm" icon={ImagePlus} onClick={() => attach(kind)}>
              {t(label)}
            </Button>
          ))}
        </Row>
        {mayEdit && (
          <Row>
            <SaveButton form={form} disabled={!form.changed}>
              {t('fashion.measure.save_client')}
            </SaveButton>
          </Row>
        )}
      </Stack>
    </Card>
  );
}
