/*
 * Shows the gym's plans as cards, retired ones included, and lets those with the right create,
 * edit and retire them. Plans holds which plan is being edited; PlanCard shows one plan and
 * reports a press on Edit; PlanEditor is the form for both a new and an existing plan. Without the
 * right, the cards stay readable but lose their buttons. The form keeps numbers as typed text and
 * turns them into figures when it saves.
 */
import { Dumbbell, Plus } from 'lucide-react';
import type { GymPlan } from '../../../main/services/gym/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { PageActions } from '../../features/page/index.ts';
import {
  Button,
  Card,
  EmptyState,
  FormDialog,
  FormGrid,
  Loaded,
  MoneyField,
  minorUnits,
  NumberField,
  Row,
  Tag,
  TextareaField,
  TextField,
  ToggleField,
  type TypedAmount,
  useAttempt,
  useEditedRow,
  useForm,
} from '../../kit/index.ts';
import { Dotted } from './labels.tsx';

export function Plans() {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('gym.manage_plans'));
  // Retired plans are asked for too, since this is where one is edited to put it back on sale.
  const query = useQuery('gym.plans', { include_inactive: true });
  // Three states: null for no editor, 'new' for an empty form, or the plan being edited. 'new' is
  // turned into a null plan before it reaches PlanEditor.
  const [edited, setEdited] = useEditedRow<GymPlan, 'new'>(query.data);
  return (
    <>
      {mayManage && (
        <PageActions>
          <Button variant="primary" icon={Plus} onClick={() => setEdited('new')}>
            {t('trades.gym.new_plan')}
          </Button>
        </PageActions>
      )}
      <Loaded query={query}>
        {(plans) =>
          plans.length === 0 ? (
            <Card>
              <EmptyState
                icon={Dumbbell}
                title={t('trades.gym.no_plans_title')}
                message={t('trades.gym.no_plans_message')}
              />
            </Card>
          ) : (
            <div className="gym-plans">
              {plans.map((plan) => (
                <PlanCard key={plan.id} plan={plan} onEdit={mayManage && (() => setEdited(plan))} />
              ))}
            </div>
          )
        }
      </Loaded>
      {edited && <PlanEditor plan={edited === 'new' ? null : edited} onClose={() => setEdited(null)} />}
    </>
  );
}

/**
 * A false onEdit hides the whole row of actions, so it also stands for the right to retire, not
 * just to edit.
 */
function PlanCard({ plan, onEdit }: { plan: GymPlan; onEdit: (() => void) | false }) {
  const { t } = useT();
  const { attempt } = useAttempt();
  const { id, name, visit_limit } = plan;
  // Sends the id alone and asks for no confirmation. The button is shown while is_active is 1; a
  // retired plan carries a tag in its place and returns through the editor's on-sale switch.
  const retire = () => attempt(() => call('gym.archivePlan', { id }), { failed: t('trades.update_failed') });
  return (
    <Card className="gym-plan">
      <Row>
        <h2 className="gym-main">{name}</h2>
        {!plan.is_active && <Tag>{t('trades.gym.retired')}</Tag>}
      </Row>
      <strong className="num">{money(plan.price)}</strong>
      <Dotted
        texts={[
          t('trades.gym.lasts', { days: plan.duration_days }),
          visit_limit !== null && t('trades.gym.visit_limit_n', { count: visit_limit }),
        ]}
      />
      <p className="gym-note">{t('trades.gym.members_on_plan', { count: plan.active_members })}</p>
      {plan.description && <p className="gym-note">{plan.description}</p>}
      {onEdit && (
        <Row className="gym-plan-actions">
          <Button size="sm" aria-label={`${t('common.actions.edit')}: ${name}`} onClick={onEdit}>
            {t('common.actions.edit')}
          </Button>
          {plan.is_active === 1 && (
            <Button
              size="sm"
              variant="subtle"
              className="push"
              aria-label={`${t('trades.gym.retire')}: ${name}`}
              onClick={retire}
            >
              {t('trades.gym.retire')}
            </Button>
          )}
        </Row>
      )}
    </Card>
  );
}

/**
 * A null plan means a new one. The fields are filled from the plan when the form is set up, and
 * the title falls back to "new plan" when there is no name.
 */
function PlanEditor({ plan, onClose }: { plan: GymPlan | null; onClose: () => void }) {
  const { t } = useT();
  // Optional chaining supplies the defaults of a new plan: price 0, 30 days, no visit limit and on
  // sale. The test !== 0 is what makes the last one work: a missing plan gives undefined, which is
  // not 0, so the switch starts on, while a retired plan gives 0 and starts off.
  const form = useForm({
    initial: {
      name: plan?.name ?? '',
      price: (plan?.price ?? 0) as TypedAmount,
      duration_days: String(plan?.duration_days ?? 30),
      visit_limit: String(plan?.visit_limit ?? ''),
      description: plan?.description ?? '',
      is_active: plan?.is_active !== 0,
    },
    // The spread has to come first, so that the converted figures replace the typed texts of the
    // same name. A duration typed as "30" is sent as 30, and one that cannot be read as 0. An
    // unreadable visit limit stays null, the value the cards treat as no limit. The id is
    // undefined for a new plan, which tells the call apart from a change.
    save: (values) =>
      call('gym.savePlan', {
        ...values,
        id: plan?.id,
        price: minorUnits(values.price),
        duration_days: readNumber(values.duration_days) ?? 0,
        visit_limit: readNumber(values.visit_limit),
      }),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  return (
    <FormDialog form={form} title={plan?.name ?? t('trades.gym.new_plan')}>
      <TextField
        {...form.field('name')}
        required
        autoFocus
        maxLength={120}
        label={t('trades.gym.plan_name')}
      />
      <FormGrid columns={3}>
        <MoneyField {...form.field('price')} required label={t('trades.gym.price')} />
        <NumberField {...form.field('duration_days')} required whole label={t('trades.gym.duration_days')} />
        <NumberField
          {...form.field('visit_limit')}
          whole
          label={t('trades.gym.visit_limit')}
          hint={t('trades.gym.visit_limit_hint')}
        />
      </FormGrid>
      <TextareaField
        {...form.field('description')}
        rows={2}
        maxLength={1000}
        label={t('trades.gym.plan_description')}
      />
      <ToggleField {...form.field('is_active')} label={t('trades.gym.on_sale')} />
      <p className="gym-note">{t('trades.gym.plan_product_note')}</p>
    </FormDialog>
  );
}
