/*
 * Renders a button that stands in for a hidden file input. A click on it opens the browser's
 * chooser through the ref, and the first file chosen goes to onChoose.
 */
import { Upload } from 'lucide-react';
import { useRef } from 'react';
import { Button } from '../../kit/index.ts';

type FileButtonProps = { label: string; accept: string; loading?: boolean; onChoose: (file: File) => void };

/** Opens the file chooser. The same file can be chosen again, as after correcting it. */
export function FileButton({ label, accept, loading, onChoose }: FileButtonProps) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <div>
      <Button type="button" icon={Upload} loading={loading} onClick={() => chooser.current?.click()}>
        {label}
      </Button>
      <input
        ref={chooser}
        type="file"
        accept={accept}
        hidden
        onChange={({ target }) => {
          // The file is taken before the value is cleared, because clearing also empties
          // target.files. Without the clearing, choosing the same file twice would fire no second
          // change event.
          const file = target.files?.[0];
          target.value = '';
          if (file) onChoose(file);
        }}
      />
    </div>
  );
}
