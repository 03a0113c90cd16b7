import { Ruler } from 'lucide-react';
import type { MeasurementTemplate } from '../../../main/services/atelier/measurements/records.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { genderWord } from '../../features/atelier/index.ts';
import { Badge, List } from '../../kit/index.ts';

export function Templates({ onOpen }: { onOpen: (template: MeasurementTemplate) => void }) {
  const words = useT();
  const { t } = words;
  const templates = useQuery('atelier.templates', { includeInactive: true });
  return (
    <List
      label={t('fashion.measure.templates_title')}
      query={templates}
      rows={templates.data}
      onOpen={onOpen}
      empty={{ icon: Ruler, title: t('fashion.measure.no_templates') }}
      columns={[
        {
          title: t('fashion.measure.template'),
          field: 'name',
          cell: ({ name, is_active }) => (
            <>
              {name} {!is_active && <Badge>{t('fashion.measure.off')}</Badge>}
            </>
          ),
        },
        {
          title: t('fashion.atelier.for'),
          field: 'gender',
          cell: ({ gender }) => genderWord(words, gender),
          phone: 'bare',
        },
        {
          title: t('fashion.measure.title'),
          cell: ({ fields }) => t('fashion.measure.count', { count: fields.length }),
          sortValue: ({ fields }) => fields.length,
          phone: 'end',
        },
      ]}
    />
  );
}
