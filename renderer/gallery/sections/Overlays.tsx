/*
 * Opens the kit's overlays from a row of buttons: a modal, a drawer, a modal that is not
 * dismissible, confirm questions and toasts. One state value names the open sheet, so two of them
 * cannot be open together. Questions and toasts go through hooks instead and leave that value
 * alone, which lets the modal's own button raise a question while the modal stays open.
 */
import { FolderOpen } from 'lucide-react';
import { useState } from 'react';
import {
  Button,
  Drawer,
  Field,
  FormGrid,
  Input,
  Modal,
  type ToastLevel,
  useConfirm,
  useToast,
} from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

export function OverlaysSection({ lang }: { lang: Language }) {
  const w = words(lang);
  const confirm = useConfirm();
  const { push } = useToast();
  const [open, setOpen] = useState<'modal' | 'drawer' | 'locked' | null>(null);
  const close = () => setOpen(null);

  // Waits for the answer and then reports it in a toast: success after a yes, info otherwise.
  // Without an argument requireText is undefined and the question is a plain one; the typing
  // button passes RESTORE.
  async function ask(requireText?: string) {
    const yes = await confirm({
      title: w.question,
      message: w.questionText,
      confirmLabel: w.remove,
      cancelLabel: w.cancel,
      requireText,
    });
    push({ title: yes ? w.saved : w.cancel, level: yes ? 'success' : 'info' });
  }

  // The same element is given to the modal and the drawer, yet React makes a separate instance in
  // each place, so text typed in one does not show in the other.
  const form = (
    <FormGrid>
      <Field label={w.name}>
        <Input defaultValue={w.nameValue} />
      </Field>
      <Field label={w.price} hint={w.priceHint}>
        <Input defaultValue="12.50" />
      </Field>
    </FormGrid>
  );
  // Both buttons just close the sheet; saving stores nothing. The sheet that is not dismissible
  // uses this footer too, so it can still be closed from here.
  const footer = (
    <>
      <Button onClick={close}>{w.cancel}</Button>
      <Button variant="primary" onClick={close}>
        {w.save}
      </Button>
    </>
  );
  return (
    <Specimen title="Sheets, questions and messages">
      <div className="row" data-gap="s">
        <Button onClick={() => setOpen('modal')}>Modal</Button>
        <Button onClick={() => setOpen('drawer')}>Drawer</Button>
        <Button onClick={() => setOpen('locked')}>Not dismissible</Button>
        <Button onClick={() => ask()}>Confirm</Button>
        <Button onClick={() => ask('RESTORE')}>Confirm by typing</Button>
      </div>
      <div className="row" data-gap="s">
        {(['success', 'info', 'warning', 'error'] satisfies ToastLevel[]).map((level) => (
          <Button
            key={level}
            onClick={() =>
              push({
                level,
                title: level === 'error' ? w.failed : w.saved,
                body: level === 'error' ? w.failedText : undefined,
                actions:
                  level === 'info' ? [{ label: w.more, icon: FolderOpen, onClick: () => {} }] : undefined,
              })
            }
          >
            Toast: {level}
          </Button>
        ))}
      </div>
      <Modal
        open={open === 'modal'}
        onClose={close}
        title={w.addProduct}
        description={w.emptyText}
        footer={footer}
      >
        {form}
        <Button onClick={() => ask()}>Confirm</Button>
      </Modal>
      <Drawer open={open === 'drawer'} onClose={close} title={w.addProduct} footer={footer}>
        {form}
      </Drawer>
      <Modal open={open === 'locked'} onClose={close} title={w.question} dismissible={false} footer={footer}>
        {w.questionText}
      </Modal>
    </Specimen>
  );
}
