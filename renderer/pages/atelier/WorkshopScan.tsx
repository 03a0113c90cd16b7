/*
 * Moves workshop orders along by scanned or typed codes and keeps a short log of the outcomes. A
 * code from the field or from the scanner hook goes through `scan`, which sends it with the chosen
 * worker, photo and note, then logs either the new stage or the refusal. A refusal may carry
 * choices, shown as buttons that scan again with a definite order. Successful entries keep their
 * order, so that its work and materials can be opened from the log.
 */
import { Scissors } from 'lucide-react';
import { useRef, useState } from 'react';
import type { ScanChoice, WorkshopOrder } from '../../../main/services/atelier/records.ts';
import { call } from '../../core/calls.ts';
import { dotted, fromTo } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { errorMessage, isPosError } from '../../core/refusals.ts';
import { PictureButton, stageWord } from '../../features/atelier/index.ts';
import { Page } from '../../features/page/index.ts';
import {
  Button,
  Card,
  Field,
  FormGrid,
  Input,
  Row,
  SelectField,
  Stack,
  Tag,
  TextField,
  useBarcodeScanner,
  useToast,
} from '../../kit/index.ts';
import { WorkshopDialog } from './order/WorkshopDialog.tsx';
import { useStaffOptions } from './useStaffOptions.ts';
import './atelier.css';

type LogEntry = {
  id: number;
  code: string;
  text: string;
  /**
   * False for a refusal, which may bring `choices`; true for a move, which brings `order`.
   */
  moved: boolean;
  order?: WorkshopOrder;
  choices?: readonly ScanChoice[];
};

const LOG_LENGTH = 12;

/** Worked with a scanner and no hands: the code field takes the focus back after everything. */
export default function WorkshopScan() {
  const words = useT();
  const { t } = words;
  const { push } = useToast();
  const workers = useStaffOptions(t('fashion.atelier.me'), { withRole: true });
  const codeField = useRef<HTMLInputElement>(null);
  // Stays as it is from scan to scan, unlike the photo and the note, which belong to a single
  // move.
  const [workerId, setWorkerId] = useState<number | null>(null);
  const [typed, setTyped] = useState('');
  const [photo, setPhoto] = useState<string | null>(null);
  const [note, setNote] = useState('');
  const [opened, setOpened] = useState<WorkshopOrder | null>(null);
  const [log, setLog] = useState<LogEntry[]>([]);
  const focusCode = () => codeField.current?.focus();

  // Newest entries come first, so the next id is one above the first entry's, or 1 in an empty
  // log. With ids 5, 4 and 3 the new entry gets 6. The oldest entries fall off beyond
  // `LOG_LENGTH`.
  function record(entry: Omit<LogEntry, 'id'>) {
    setLog((entries) => [{ ...entry, id: (entries[0]?.id ?? 0) + 1 }, ...entries].slice(0, LOG_LENGTH));
  }

  // An empty code is ignored. `order_id` is passed only when the user has answered a question
  // about which order was meant.
  async function scan(code: string, order_id?: number) {
    if (!code) return;
    // Cleared before the call is awaited, so that the field is free for the next code while this
    // one is being handled.
    setTyped('');
    try {
      const { order, lines, stages } = await call('atelier.scan', {
        code,
        order_id,
        worker_id: workerId,
        photo_path: photo,
        note: note.trim() || null,
      });
      // Cleared only after a success. After a refusal the photo and the note stay, so that a
      // following choice or a second try still sends them.
      setPhoto(null);
      setNote('');
      // Compared without regard to case, as a code may be typed by hand. When no garment line has
      // the code, the stage and the name in the log come from the order itself.
      const line = lines.find(({ work_order_code }) => work_order_code.toLowerCase() === code.toLowerCase());
      const { stage, stage_label } = line ?? order;
      record({
        code,
        moved: true,
        order: { ...order, order_id: order.id, garments: lines, stages },
        text: fromTo(line?.garment_type ?? order.order_no, stageWord(words, stage, stage_label)),
      });
    } catch (failure) {
      const text = errorMessage(failure);
      // Only a refusal of the known kind is looked into for choices; with any other failure
      // `choices` is undefined and the entry has no buttons.
      const { choices } = ((isPosError(failure) && failure.details) || {}) as Pick<LogEntry, 'choices'>;
      record({ code, moved: false, text, choices });
      push({ title: t('fashion.scan.not_moved'), body: text, level: 'warning' });
    }
    // Stands after the try block so that it runs for a move and for a refusal alike.
    focusCode();
  }

  /** The question is answered, so it leaves the log. */
  function choose(question: number, { code, order_id }: ScanChoice) {
    // Goes by id and not by code, since the same code may be in the log more than once.
    setLog((entries) => entries.filter(({ id }) => id !== question));
    void scan(code, order_id);
  }

  // Hears a code that is scanned while the focus is elsewhere, also in the note.
  useBarcodeScanner((code) => void scan(code));

  return (
    <Page
      title={t('fashion.atelier.workshop_scan')}
      description={t('fashion.scan.description')}
      back="/atelier"
    >
      <Stack className="workshop-scan">
        <Card>
          <Stack>
            <Field label={t('fashion.scan.scan_label')}>
              <Input
                ref={codeField}
                className="workshop-scan-code"
                autoFocus
                autoComplete="off"
                dir="ltr"
                aria-label={t('fashion.scan.code')}
                placeholder="ATL-000001-1"
                value={typed}
                onChange={(event) => setTyped(event.target.value)}
                onKeyDown={(event) => event.key === 'Enter' && void scan(event.currentTarget.value.trim())}
              />
            </Field>
            <FormGrid>
              <SelectField
                label={t('fashion.scan.who')}
                options={workers}
                value={workerId}
                onChange={(id) => {
                  // Choosing a worker takes the focus away from the code field, so it is handed
                  // back at once.
                  setWorkerId(id);
                  focusCode();
                }}
              />
              <TextField
                label={t('fashion.scan.note_label')}
                placeholder={t('fashion.scan.note_placeholder')}
                data-scan-input="false"
                maxLength={500}
                value={note}
                onChange={setNote}
                onKeyDown={(event) => event.key === 'Enter' && focusCode()}
              />
            </FormGrid>
            <Row>
              <PictureButton
                prefix="progress"
                addLabel={t('fashion.scan.add_photo')}
                addedLabel={t('fashion.scan.photo_ready')}
                value={photo}
                onChange={(path) => {
                  setPhoto(path);
                  focusCode();
                }}
              />
            </Row>
          </Stack>
        </Card>
        <ol className="workshop-scan-log" aria-label={t('fashion.scan.log')} aria-live="polite">
          {log.map(({ id, code, text, moved, order, choices }) => (
            <li key={id}>
              <code>{code}</code>
              <Tag tone={moved ? 'ok' : 'bad'} dir="auto">
                {text}
              </Tag>
              {order && (
                <Button size="sm" variant="quiet" icon={Scissors} onClick={() => setOpened(order)}>
                  {t('fashion.scan.work_and_materials')}
                </Button>
              )}
              {choices?.map((choice) => (
                <Button key={choice.order_id} size="sm" onClick={() => choose(id, choice)}>
                  {dotted(choice.customer_name, choice.garment_type, choice.code)}
                </Button>
              ))}
            </li>
          ))}
        </ol>
      </Stack>
      {opened && (
        <WorkshopDialog
          order={opened}
          onClose={() => {
            // The dialog took the focus, so the code field needs it again before the next code can
            // be typed.
            setOpened(null);
            focusCode();
          }}
        />
      )}
    </Page>
  );
}
