import { Check, Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useT } from '../../core/language.ts';
import { useToast } from '../panels/Toast.tsx';
import { Button, type ButtonProps } from './Button.tsx';

export type CopyButtonProps = Pick<ButtonProps, 'variant' | 'size' | 'disabled' | 'className'> & {
  text: string;
  label?: string;
  /** Also told in a toast. */
  done?: string;
};

const COPIED_MS = 1500;

/** Puts a text on the clipboard and says "Copied" for a moment. Where the clipboard refuses, it claims nothing. */
export function CopyButton({ text, label, done, ...button }: CopyButtonProps) {
  const { t } = useT();
  const { push } = useToast();
  const [copied, setCopied] = useState(false);
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [copied]);

  async function copy() {
    try {
      await navigator.clipboard.writeText(text);
    } catch {
      return;
    }
    setCopied(true);
    if (done) push({ title: done, level: 'success' });
  }

  return (
    <Button type="button" size="sm" {...button} icon={copied ? Check : Copy} onClick={copy}>
      {/* Both texts take room, so that the button keeps its width. */}
      <span className="copy-texts" aria-live="polite">
        <span aria-hidden={copied}>{label ?? t('common.copy.copy')}</span>
        <span aria-hidden={!copied}>{t('common.copy.copied')}</span>
      </span>
    </Button>
  );
}
