/*
 * Lists the measurement templates and opens the editor for the one that is clicked. The query
 * feeds both the list and the hook that keeps track of the edited row, and closing the editor
 * clears that row.
 */
import { Ruler } from 'lucide-react';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { genderWord } from '../../features/atelier/index.ts';
import { Badge, List, useEditedRow } from '../../kit/index.ts';
import { TemplateEditor } from './TemplateEditor.tsx';

export function Templates() {
  const words = useT();
  const { t } = words;
  // Templates that are switched off are asked for as well, so they can still be found and opened
  // here. A badge beside the name tells them apart.
  const templates = useQuery('atelier.templates', { includeInactive: true });
  const [edited, setEdited] = useEditedRow(templates.data);
  return (
    <>
      <List
        label={t('fashion.measure.templates_title')}
        query={templates}
        rows={templates.data}
        onOpen={setEdited}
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
            // Sorting goes by the number itself, since the cell shows a translated text in which
            // 10 could come before 9.
            sortValue: ({ fields }) => fields.length,
            phone: 'end',
          },
        ]}
      />
      {edited && <TemplateEditor template={edited} onClose={() => setEdited(null)} />}
    </>
  );
}
