/*
 * Shows a consignment held by a partner and records what the partner sold or sent back.
 * ConsignmentDrawer loads the detail, and PartnerReport keeps the typed quantities and chosen
 * serials per line until they are sent as one settlement. The answer to that call is a fresh
 * detail, which goes through onRecorded into the query's data and so redraws lines and reports.
 * ConsignmentReports hands its own result back by the same way. Once the consignment is no longer
 * open, the form is read-only and has no footer.
 */
import type { ConsignmentDetail, ConsignmentLine } from '../../../main/services/readyToWear/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useOnce } from '../../core/calls.ts';
import { money, number } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { useMakingT } from '../../features/making/index.ts';
import { SerialChoice, useBeforeCount } from '../../features/stock/index.ts';
import {
  Drawer,
  Form,
  FormError,
  type LineColumn,
  LineItems,
  NumberInput,
  SaveButton,
  Stack,
  useForm,
  useGuardedClose,
} from '../../kit/index.ts';
import { ConsignmentReports } from './ConsignmentReports.tsx';
import { pieceName } from './tabs.ts';

/** What was typed for each line, by its id. */
type Typed = Record<number, string>;
/** Which numbered pieces were meant for each line. A line that nobody answered for is missing. */
type Chosen = Record<number, string[]>;

/**
 * The names double as keys into the form values, alone for the quantities and with "_serials"
 * added for the chosen pieces.
 */
const FIGURES = ['sold', 'returned'] as const;

export function ConsignmentDrawer({ id, onClose }: { id: number; onClose: () => void }) {
  const { data: detail, setData } = useQuery('rtw.consignment', { id });
  // Waits for the detail before PartnerReport is mounted, so that its hooks and form can count on
  // having one.
  return detail && <PartnerReport detail={detail} onRecorded={setData} onClose={onClose} />;
}

type Props = {
  detail: ConsignmentDetail;
  onRecorded: (detail: ConsignmentDetail) => void;
  onClose: () => void;
};

function PartnerReport({ detail, onRecorded, onClose }: Props) {
  const { consignment, lines, reports } = detail;
  const { t } = useMakingT();
  // A line that was not touched, or whose text is not a number, counts as 0.
  const quantityOf = (typed: Typed, id: number) => readNumber(typed[id] ?? '') ?? 0;
  // Turns what was typed into the lines to send, leaving out those with neither figure above 0. If
  // a line had 2 sold with pieces chosen, and the 2 was then cleared while 1 returned was typed,
  // it goes out with sold 0, no sold_serials and returned 1.
  const reported = (typed: {
    sold: Typed;
    returned: Typed;
    sold_serials: Chosen;
    returned_serials: Chosen;
  }) =>
    lines
      .map(({ id }) => ({
        line_id: id,
        sold: quantityOf(typed.sold, id),
        returned: quantityOf(typed.returned, id),
        // A quantity may have been cleared after its pieces were chosen.
        sold_serials: quantityOf(typed.sold, id) > 0 ? typed.sold_serials[id] : undefined,
        returned_serials: quantityOf(typed.returned, id) > 0 ? typed.returned_serials[id] : undefined,
      }))
      .filter(({ sold, returned }) => sold > 0 || returned > 0);
  const once = useOnce();
  const { askingCount, countQuestion } = useBeforeCount();
  const form = useForm({
    initial: () => ({
      sold: {} as Typed,
      returned: {} as Typed,
      sold_serials: {} as Chosen,
      returned_serials: {} as Chosen,
      /** How many reports there were when the typing began. */
      known: null as number | null,
    }),
    // Refuses a report in which no line has a quantity. It uses the same function as the save, so
    // both agree on what counts as reported.
    check: (typed) => ({ sold: reported(typed).length === 0 && t('fashion.rtw.nothing_reported') }),
    // The settlement runs inside askingCount, which supplies before_count, and countQuestion at
    // the end of the drawer is the other half of that exchange. The number of reports known when
    // the typing began goes along as booked_so_far. If typing began at 2 reports and a third has
    // appeared since, 2 is still what is sent.
    save: ({ known, ...typed }) =>
      askingCount((before_count) =>
        once('rtw.settleConsignment', {
          id: consignment.id,
          lines: reported(typed),
          before_count,
          booked_so_far: known ?? reports.length,
        }),
      ),
    done: { title: t('fashion.production.recorded'), body: t('fashion.rtw.recorded_body') },
    failed: t('fashion.atelier.record_failed'),
    // The reset empties the quantities and serials and puts known back to null, so the next report
    // is counted afresh from the detail that is handed up here.
    onSaved(recorded): void {
      form.reset();
      onRecorded(recorded);
    },
  });
  const close = useGuardedClose(onClose);
  const isOpen = consignment.status === 'open';
  const { values } = form;
  /** Whether somebody has to say which pieces these were. */
  const asksSerials = (figure: (typeof FIGURES)[number], { id, serials }: ConsignmentLine) =>
    serials.length > 0 && quantityOf(values[figure], id) > 0;
  // Both figures must be settled for each line that needs serials. An empty list counts as an
  // answer because an array is truthy, and only a missing entry holds the saving back.
  const isAnswered = FIGURES.every((figure) =>
    lines.every((line) => !asksSerials(figure, line) || values[`${figure}_serials`][line.id]),
  );

  // Builds the column for either figure, so that sold and returned are typed and stored in the
  // same way.
  const inputs = (figure: 'sold' | 'returned', header: string): LineColumn<ConsignmentLine> => ({
    header,
    width: 100,
    // A change copies the figure's record and replaces this line's text, keeping what was typed
    // for the others. The first change also fixes known, and later ones leave it as it is.
    cell: (line) => (
      <NumberInput
        aria-label={t(`fashion.rtw.${figure}_name`, { name: pieceName(line) })}
        min={0}
        value={values[figure][line.id] ?? ''}
        onChange={(typed) =>
          form.set({
            [figure]: { ...values[figure], [line.id]: typed },
            known: values.known ?? reports.length,
          })
        }
      />
    ),
  });

  const footer = isOpen && (
    <>
      <FormError form={form} />
      <SaveButton form={form} disabled={!isAnswered}>
        {t('fashion.rtw.record_sold_returned')}
      </SaveButton>
    </>
  );
  return (
    <Drawer
      size="lg"
      title={`${consignment.consignment_no} · ${consignment.partner_name}`}
      footer={footer}
      onClose={close}
    >
      <Form form={form} readOnly={!isOpen} canSave={isAnswered}>
        <LineItems
          label={t('fashion.rtw.styles')}
          lines={lines}
          lineKey={({ id }) => id}
          columns={[
            {
              header: t('fashion.production.col.style'),
              cell: (line) => (
                <>
                  <div>{pieceName(line)}</div>
                  <small className="muted">{t('fashion.rtw.each', { price: money(line.unit_price) })}</small>
                </>
              ),
            },
            { header: t('fashion.rtw.sent'), numeric: true, cell: ({ qty_sent }) => number(qty_sent) },
            {
              header: t('fashion.rtw.with_them'),
              numeric: true,
              cell: ({ with_partner }) => number(with_partner),
            },
            inputs('sold', t('fashion.rtw.sold_now')),
            inputs('returned', t('fashion.rtw.back_now')),
          ]}
          below={(line) => {
            // A line can ask twice, once for the pieces sold and once for those returned, and a
            // question goes away when its quantity drops to 0.
            const asked = FIGURES.filter((figure) => asksSerials(figure, line));
            return (
              asked.length > 0 && (
                <Stack gap="s">
                  {asked.map((figure) => (
                    <SerialChoice
                      key={figure}
                      name={t(`fashion.rtw.${figure}_name`, { name: pieceName(line) })}
                      serials={line.serials}
                      value={values[`${figure}_serials`][line.id] ?? null}
                      onChange={(chosen) => {
                        // Copies the answers for this figure before replacing this line's, so that
                        // the other lines keep theirs.
                        const serials = { ...values[`${figure}_serials`], [line.id]: chosen };
                        form.set({ [`${figure}_serials`]: serials });
                      }}
                    />
                  ))}
                </Stack>
              )
            );
          }}
        />
      </Form>
      <ConsignmentReports detail={detail} onTakenBack={onRecorded} />
      {countQuestion}
    </Drawer>
  );
}
