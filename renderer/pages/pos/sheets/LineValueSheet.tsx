/*
 * Lays out a small drawer with a cancel button and a set button around whatever field the caller
 * puts inside. It keeps no state: the caller holds the typed figure and judges it through canSet.
 */
import type { ReactNode } from 'react';
import { useT } from '../../../core/language.ts';
import { Button, Drawer } from '../../../kit/index.ts';

type Props = {
  title: string;
  lineName: string;
  action: string;
  canSet: boolean;
  /**
   * The set button calls this alone, so closing afterwards is up to the caller.
   */
  onSet: () => void;
  onClose: () => void;
  children: ReactNode;
};

/** The frame of a sheet in which one figure of a line is typed. */
export function LineValueSheet({ title, lineName, action, canSet, onSet, onClose, children }: Props) {
  const { t } = useT();
  return (
    <Drawer
      touch
      size="sm"
      title={title}
      description={lineName}
      onClose={onClose}
      footer={
        <>
          <Button type="button" onClick={onClose}>
            {t('common.actions.cancel')}
          </Button>
          <Button
            type="button"
            variant="primary"
            className="sheet-main-action"
            disabled={!canSet}
            onClick={onSet}
          >
            {action}
          </Button>
        </>
      }
    >
      <div className="sheet-stack">{children}</div>
    </Drawer>
  );
}
