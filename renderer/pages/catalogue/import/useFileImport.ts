import { useEffect, useRef, useState } from 'react';
import { tellingRows } from '../../../../shared/catalogue/tellingRows.ts';
import { useAttempt } from '../../../kit/index.ts';

/** The rows of a file by their headings. */
export type FileRows = readonly Record<string, string>[];

/** A part of a file to check, or its check to write. */
export type ImportPart = {
  rows: Record<string, string>[];
  sample?: Record<string, string>[];
  check?: string | null;
  preview?: boolean;
  expected_rows?: number;
};

type Answer<Row> = { rows: Row[]; total: number; applied: boolean; check: string | null };

const PART = 500;

/**
 * Checks a file as soon as it is there, part by part so that it shows how far it is, and writes it when asked. A
 * change of `options` checks it again; leaving the screen gives it up.
 */
export function useFileImport<Row extends { row: number }, Result extends Answer<Row>>(
  file: FileRows,
  options: string,
  failed: string,
  send: (part: ImportPart) => Promise<Result & Answer<Row>>,
) {
  const [answer, setAnswer] = useState<Result | null>(null);
  const { busy: checking, attempt } = useAttempt();
  const writing = useAttempt();
  const latest = useRef(send);
  latest.current = send;
  const lastCheck = useRef<Promise<unknown>>(Promise.resolve());

  useEffect(() => {
    let wanted = true;
    setAnswer(null);
    async function check() {
      let name: string | null = null;
      let rows: Row[] = [];
      for (let from = 0; wanted && from < file.length; from += PART) {
        const sample = from === 0 && file.length > PART ? { sample: tellingRows(file) } : {};
        const part = { rows: file.slice(from, from + PART), check: name, preview: true, ...sample };
        const checked = await latest.current({ ...part, expected_rows: file.length });
        name = checked.check;
        // The last part may have changed what is known of the others.
        const first = checked.rows[0]?.row ?? Infinity;
        rows = [...rows.filter(({ row }) => row < first), ...checked.rows];
        if (wanted) setAnswer({ ...checked, rows });
      }
    }
    // The main process keeps one check for each person, so a late part of the old one would displace the new one.
    lastCheck.current = lastCheck.current.then(() => wanted && file.length > 0 && attempt(check, { failed }));
    return () => {
      wanted = false;
    };
  }, [file, options, attempt, failed]);

  /** Answers what was written; null when nothing was, because a row fails by now or the request did. */
  async function write(): Promise<Result | null> {
    let written: Result | null = null;
    await writing.attempt(
      async () => {
        written = await latest.current({ rows: [], check: answer?.check, expected_rows: file.length });
        setAnswer(written);
      },
      { failed },
    );
    return written;
  }

  return { answer, checking, checked: answer?.total === file.length, writing: writing.busy, write };
}
