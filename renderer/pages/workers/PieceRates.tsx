/*
 * Lists the piece rates and lets them be added and removed, both through the same call. A rate
 * belongs to a stage and, if wanted, to one garment type; a rate without a type is shown as meant
 * for any garment. Adding sends the form's fields without an id, while removing sends the id of an
 * existing row with a remove flag.
 */
import { Plus, Trash2 } from 'lucide-react';
import type { PieceRate } from '../../../main/services/workforce/records.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useStages } from '../../features/atelier/index.ts';
import {
  Form,
  FormGrid,
  IconButton,
  MoneyField,
  minorUnits,
  RecordLines,
  Row,
  SaveButton,
  SelectField,
  TextField,
  TitledCard,
  type TypedAmount,
  useAttempt,
  useForm,
} from '../../kit/index.ts';

export function PieceRates() {
  const { t } = useT();
  const { options, wordFor } = useStages();
  // Until the rates have loaded, the card shows an empty list and the form can already be filled
  // in.
  const rates = useQuery('workforce.pieceRates').data ?? [];
  // Shared by all rows, so every bin button is disabled while one removal is running.
  const { busy, attempt } = useAttempt();
  const failed = t('common.toast.could_not_save');
  const form = useForm({
    // A null rate means that no amount has been entered, which canAdd tells apart from an amount
    // of 0.
    initial: () => ({ stage: '', garment_type: '', rate: null as TypedAmount }),
    // The rate is taken out of the other fields because it has to be turned into minor units
    // before it is sent.
    save: ({ rate, ...fields }) => call('workforce.savePieceRate', { ...fields, rate: minorUnits(rate) }),
    failed,
    // The stage stays chosen for the next rate.
    onSaved() {
      // The order matters: reset() brings back the empty stage, so the chosen one has to be read
      // before it and set again after it.
      const { stage } = form.values;
      form.reset();
      form.set({ stage });
    },
    untracked: ['stage'],
  });
  // The stage and rate of the row go along with its id, since this is the ordinary save call with
  // one more flag.
  const remove = ({ id, stage, rate }: PieceRate) =>
    attempt(() => call('workforce.savePieceRate', { id, stage, rate, remove: true }), { failed });
  // The garment type is optional and so is not checked. Both the form and its button use this same
  // test.
  const canAdd = form.values.stage !== '' && form.values.rate !== null;

  return (
    <TitledCard title={t('fashion.workers.piece_rates')} sub={t('fashion.workers.piece_rates_note')}>
      <RecordLines items={rates}>
        {(rate) => (
          <>
            <div>
              {wordFor(rate.stage)}
              <small>{rate.garment_type ?? t('fashion.workers.any_garment')}</small>
            </div>
            <span className="num">{money(rate.rate)}</span>
            <IconButton
              icon={Trash2}
              label={t('fashion.workers.remove_rate')}
              disabled={busy}
              onClick={() => remove(rate)}
            />
          </>
        )}
      </RecordLines>
      <Form form={form} canSave={canAdd}>
        <FormGrid columns={3}>
          <SelectField
            {...form.field('stage')}
            label={t('fashion.col.stage')}
            options={[{ value: '', label: t('fashion.workers.stage_placeholder') }, ...options]}
          />
          <TextField
            {...form.field('garment_type')}
            maxLength={80}
            label={t('fashion.workers.garment_optional')}
            placeholder={t('fashion.workers.any_garment')}
          />
          <MoneyField {...form.field('rate')} label={t('fashion.workers.rate')} />
        </FormGrid>
        <Row>
          <SaveButton form={form} variant="ghost" icon={Plus} disabled={!canAdd}>
            {t('common.actions.add')}
          </SaveButton>
        </Row>
      </Form>
    </TitledCard>
  );
}
