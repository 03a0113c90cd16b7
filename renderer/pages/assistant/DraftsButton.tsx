/*
 * Puts a button with the number of open drafts in the page's actions and opens the list in a
 * drawer.
 */
import { FileText } from 'lucide-react';
import { useState } from 'react';

import { number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Badge, Button, Drawer } from '../../kit/index.ts';
import { DraftList, useDrafts } from './DraftList.tsx';

/** For whoever approves what others had drafted. The settings, which list the drafts too, are the owner's. */
export function DraftsButton() {
  const { t } = useT();
  // Held here rather than in the drawer, so the count is there while the drawer is closed, and the
  // list and the badge read the same data.
  const query = useDrafts(true);
  const [open, setOpen] = useState(false);
  // Counts only undecided drafts: two drafts and one approved give 2. Before the data arrives it
  // is 0, which hides the badge.
  const waiting = query.data?.filter(({ status }) => status === 'draft').length ?? 0;
  const title = t('ai.settings.drafts.title');
  return (
    <>
      <Button icon={FileText} onClick={() => setOpen(true)}>
        {title}
        {waiting > 0 && <Badge tone="info">{number(waiting)}</Badge>}
      </Button>
      <Drawer
        open={open}
        title={title}
        description={t('ai.settings.drafts.lead')}
        onClose={() => setOpen(false)}
      >
        <DraftList query={query} />
      </Drawer>
    </>
  );
}
