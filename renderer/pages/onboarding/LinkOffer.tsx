import { Link2 } from 'lucide-react';
import { useState } from 'react';

import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { LinkToMainTill, RestartToFinish } from '../../features/link/index.ts';
import { Button, Modal, Notice, Stack } from '../../kit/index.ts';

/** A further till of a shop needs no set-up: it links to the main till instead. */
export function LinkOffer() {
  const { t } = useT();
  const [isOpen, setOpen] = useState(false);
  const { data: lan, setData } = useQuery('lan.status');
  if (lan?.link)
    return <RestartToFinish message={t('settings.lan.restart_linked', { name: lan.link.hub_name })} />;
  return (
    <>
      <Notice
        action={
          <Button type="button" icon={Link2} onClick={() => setOpen(true)}>
            {t('settings.lan.link_offer')}
          </Button>
        }
      >
        {t('settings.lan.link_offer_hint')}
      </Notice>
      {isOpen && (
        // React passes a submit on through the dialog's portal, to the wizard's own form.
        <div onSubmit={(event) => event.stopPropagation()}>
          <Modal open title={t('settings.lan.link_offer')} onClose={() => setOpen(false)}>
            <Stack>
              <p className="setup-note">{t('settings.lan.link_intro')}</p>
              <LinkToMainTill onLinked={setData} />
            </Stack>
          </Modal>
        </div>
      )}
    </>
  );
}
