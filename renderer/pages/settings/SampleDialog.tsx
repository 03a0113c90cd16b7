/*
 * Shows ready-made document HTML in a modal with a close button. It keeps no open state of its
 * own: the parent opens it by rendering it and must stop rendering it when onClose is called.
 */
import { useT } from '../../core/language.ts';
import { DocumentFrame } from '../../features/printPreview/index.ts';
import { Button, Modal } from '../../kit/index.ts';

type Props = { html: string; title: string; description: string; onClose: () => void };

/** A sample document to look at. */
export function SampleDialog({ html, title, description, onClose }: Props) {
  const { t } = useT();
  return (
    <Modal
      open
      title={title}
      description={description}
      onClose={onClose}
      footer={
        <Button type="button" onClick={onClose}>
          {t('common.actions.close')}
        </Button>
      }
    >
      <DocumentFrame
        html={html}
        title={t('settings.paper.preview_frame')}
        className="outlined"
        style={{ height: '60dvh' }}
      />
    </Modal>
  );
}
