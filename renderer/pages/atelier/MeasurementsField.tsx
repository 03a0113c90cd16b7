/*
 * Lets the user choose which version of a client's measurements a garment is cut from, with a
 * choice for none. The options come from the client's profiles, and a version already stored on
 * the order is kept among them.
 */
import type { AtelierOrderDetail } from '../../../main/services/atelier/records.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { type FieldBinding, optionsOf, SelectField } from '../../kit/index.ts';

type Props = FieldBinding<number | null> & {
  customerId: number;
  /** The version that the order has, which may no longer be the latest of its profile. */
  stored?: AtelierOrderDetail['measurements'];
};

/** Offers the latest version of each of the client's profiles. */
export function MeasurementsField({ customerId, stored = null, ...field }: Props) {
  const { t } = useT();
  const profiles = useQuery('atelier.profiles', { customer_id: customerId }).data ?? [];
  const named = ({ label, template_name, version_no }: Omit<NonNullable<typeof stored>, 'id'>) => ({
    label,
    template: template_name ?? t('fashion.atelier.measurements_word'),
    version: version_no,
  });
  // A profile without a latest version yields no option, and one that is due for remeasuring gets
  // a different wording.
  const versions = profiles.flatMap(({ latest, remeasure, ...profile }) => {
    if (!latest) return [];
    const text = remeasure ? 'fashion.atelier.profile_option_remeasure' : 'fashion.atelier.profile_option';
    return { id: latest.id, name: t(text, named({ ...profile, version_no: latest.version_no })) };
  });
  // Without this the stored choice would have no option to show. If the order has version id 7 and
  // the latest is id 9, both are offered, 7 first.
  if (stored && !versions.some(({ id }) => id === stored.id))
    versions.unshift({ id: stored.id, name: t('fashion.atelier.profile_option', named(stored)) });
  return (
    <SelectField
      {...field}
      label={t('fashion.atelier.cut_from')}
      options={optionsOf(versions, t('fashion.atelier.none_yet'))}
    />
  );
}
