/*
 * Holds three dialogs for work on an order: moving garments to another stage, choosing the fabric
 * of a line, and issuing material from stock or taking it back. Each keeps its values in
 * `useForm`, binds its inputs through `form.field` and sends one atelier request when saved.
 * Quantities stay typed text until `readNumber` turns them into numbers, both to decide whether
 * saving is allowed and to build the request. The two dialogs that pick a fabric rely on `canSave`
 * to keep an empty choice out of `save`.
 */
import type { OrderLineDetail, WorkshopOrder } from '../../../../main/services/atelier/records.ts';
import { DELIVERED_STAGE, isCut } from '../../../../shared/fashion/stages.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { call, useOnce } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { stageWord } from '../../../features/atelier/index.ts';
import { useBeforeCount } from '../../../features/stock/index.ts';
import {
  FormDialog,
  FormGrid,
  NumberField,
  optionsOf,
  SelectField,
  TextField,
  ToggleField,
  useForm,
} from '../../../kit/index.ts';
import { type Fabric, FabricPicker } from '../FabricPicker.tsx';
import { useStaffOptions } from '../useStaffOptions.ts';

/**
 * `code` holds either the order number, for the garments of the whole order, or the work order
 * code of one garment. A null `to_stage` asks for the next stage.
 */
type Move = { code: string; to_stage: string | null; worker_id: number | null; note: string };

/**
 * Asks only for what the dialog reads. Garments are told apart by their work order codes here, so
 * their ids are not needed.
 */
type StageProps = {
  detail: {
    order: Pick<WorkshopOrder, 'order_no' | 'stage' | 'stage_label'> & { id: number };
    lines: readonly Omit<WorkshopOrder['garments'][number], 'id'>[];
    stages: WorkshopOrder['stages'];
  };
  onClose: () => void;
};

export function StageModal({ detail: { order, lines, stages }, onClose }: StageProps) {
  const words = useT();
  const { t } = words;
  const workers = useStaffOptions(t('fashion.atelier.me'));
  const form = useForm({
    initial: (): Move => ({ code: order.order_no, to_stage: null, worker_id: null, note: '' }),
    // The order's id goes along with the code whichever entry was picked, so the request names the
    // order even when the code is that of a single garment.
    save: (move) => call('atelier.scan', { ...move, order_id: order.id }),
    done: t('fashion.atelier.moved_on'),
    failed: t('fashion.atelier.move_failed'),
    onClose,
  });
  // The delivered stage is taken out of the targets, so it cannot be picked by name here. Which
  // stage "next" means is left to the request, since null is sent as it is.
  return (
    <FormDialog form={form} title={t('fashion.atelier.move_stage')} saveLabel={t('fashion.atelier.move')}>
      <SelectField
        {...form.field('code')}
        label={t('fashion.atelier.which_garment')}
        options={[
          {
            value: order.order_no,
            label: t('fashion.atelier.every_garment_at', {
              stage: stageWord(words, order.stage, order.stage_label),
            }),
          },
          ...lines.map((line) => ({
            value: line.work_order_code,
            label: `${line.garment_type} · ${stageWord(words, line.stage, line.stage_label)}`,
          })),
        ]}
      />
      <FormGrid>
        <SelectField
          {...form.field('to_stage')}
          label={t('fashion.atelier.to')}
          options={[
            { value: null, label: t('fashion.atelier.next_stage') },
            ...stages
              .filter(({ code }) => code !== DELIVERED_STAGE)
              .map(({ code, label }) => ({ value: code, label: stageWord(words, code, label) })),
          ]}
        />
        <SelectField {...form.field('worker_id')} label={t('fashion.atelier.done_by')} options={workers} />
      </FormGrid>
      <TextField {...form.field('note')} label={t('fashion.atelier.note')} maxLength={500} />
    </FormDialog>
  );
}

/** For a garment that was ordered before its fabric was chosen. */
export function FabricModal({ line, onClose }: { line: OrderLineDetail; onClose: () => void }) {
  const { t } = useT();
  const form = useForm({
    initial: { fabric: null as Fabric | null, fabric_qty: '' },
    // The assertions on `fabric` hold because `canSave` below demands a fabric. It also demands a
    // quantity above 0, so the fallback to 0 only satisfies the type.
    save: ({ fabric, fabric_qty }) =>
      call('atelier.updateOrder', {
        id: line.order_id,
        fabric: {
          line_id: line.id,
          fabric_product_id: fabric!.product_id,
          fabric_variant_id: fabric!.variant_id,
          fabric_qty: readNumber(fabric_qty) ?? 0,
        },
      }),
    done: t('common.toast.saved'),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  const { fabric, fabric_qty } = form.values;
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('fashion.atelier.choose_fabric')}
      description={`${line.garment_type} · ${line.work_order_code}`}
      canSave={fabric !== null && (readNumber(fabric_qty) ?? 0) > 0}
    >
      <FabricPicker {...form.field('fabric')} autoFocus />
      <NumberField
        {...form.field('fabric_qty')}
        label={t('fashion.atelier.yards')}
        min={0}
        max={1000}
        required
      />
    </FormDialog>
  );
}

/**
 * A null `line_id` books the material on the whole order. `own_fabric` has a say only while its
 * toggle is shown.
 */
type MaterialValues = {
  material: Fabric | null;
  quantity: string;
  line_id: number | null;
  returning: boolean;
  own_fabric: boolean;
};

/**
 * `materials` is unknown because the dialog never looks inside it; it is only handed on to the
 * form as `bookedSoFar`.
 */
type MaterialModalProps = {
  detail: {
    order: { id: number };
    lines: WorkshopOrder['garments'];
    stages: WorkshopOrder['stages'];
    materials?: unknown;
  };
  onClose: () => void;
};

export function MaterialModal({ detail: { order, lines, stages, materials }, onClose }: MaterialModalProps) {
  const { t } = useT();
  const once = useOnce();
  const { askingCount, countQuestion } = useBeforeCount();
  const form = useForm({
    initial: (): MaterialValues => ({
      material: null,
      quantity: '',
      line_id: null,
      returning: false,
      own_fabric: true,
    }),
    bookedSoFar: materials,
    // Reads `waitsForCloth`, which is declared further down. That works because `save` runs after
    // the render has finished, when the constant has its value.
    async save({ material, quantity, line_id, returning, own_fabric }) {
      const { product_id, variant_id } = material!;
      // `askingCount` supplies the `before_count` for the request, and `countQuestion` has to stay
      // in the dialog below for the question to appear. `own_fabric` starts as true and keeps its
      // value while its toggle is hidden, so it is combined with `waitsForCloth` before it is
      // sent.
      await askingCount((before_count) =>
        once('atelier.issueMaterial', {
          order_id: order.id,
          line_id,
          product_id,
          variant_id,
          quantity: readNumber(quantity) ?? 0,
          return: returning,
          own_fabric: waitsForCloth && own_fabric,
          before_count,
        }),
      );
      // The text returned here becomes the `outcome` that `done` shows, so the message matches the
      // direction that was saved.
      return t(returning ? 'fashion.atelier.returned_to_stock' : 'fashion.atelier.issued_from_stock');
    },
    done: (outcome) => outcome,
    failed: t('fashion.atelier.could_not_do'),
    onClose,
  });
  const { material, quantity, returning, line_id, own_fabric } = form.values;
  // True when the picked material is the chosen fabric of a garment not yet cut, among all
  // garments or just the selected one. If garment 1 is uncut and garment 2 is cut from the same
  // fabric, the whole order gives true and garment 2 alone gives false. A return is always false.
  // While no material is picked, the product is compared with undefined and fails, so
  // `material.variant_id` is not read. The variant must match too.
  const waitsForCloth =
    !returning &&
    lines.some(
      ({ id, stage, fabric_product_id, fabric_variant_id }) =>
        (!line_id || id === line_id) &&
        fabric_product_id === material?.product_id &&
        fabric_variant_id === material.variant_id &&
        !isCut(stages, stage),
    );
  const garments = lines.map(({ id, garment_type, work_order_code }) => ({
    id,
    name: `${garment_type} · ${work_order_code}`,
  }));
  // The hint about cutting shows when material is issued and not booked as the garment's own
  // fabric.
  return (
    <FormDialog
      form={form}
      title={t('fashion.atelier.materials_title')}
      cancelLabel={t('common.actions.close')}
      saveLabel={t(returning ? 'fashion.material_kind.return' : 'fashion.material_kind.issue')}
      canSave={material !== null && (readNumber(quantity) ?? 0) > 0}
    >
      <FabricPicker
        {...form.field('material')}
        placeholder={t('fashion.atelier.material_search')}
        autoFocus
      />
      <FormGrid>
        <NumberField
          {...form.field('quantity')}
          required
          label={t('fashion.atelier.how_much')}
          hint={!returning && !(waitsForCloth && own_fabric) && t('fashion.atelier.cut_takes_fabric')}
          min={0}
          max={100_000}
        />
        <SelectField
          {...form.field('line_id')}
          label={t('fashion.atelier.for')}
          options={optionsOf(garments, t('fashion.atelier.whole_order'))}
        />
      </FormGrid>
      {waitsForCloth && (
        <ToggleField
          {...form.field('own_fabric')}
          label={t('fashion.atelier.own_fabric')}
          hint={t('fashion.atelier.own_fabric_hint')}
        />
      )}
      <ToggleField {...form.field('returning')} label={t('fashion.atelier.returning_unused')} />
      {countQuestion}
    </FormDialog>
  );
}
