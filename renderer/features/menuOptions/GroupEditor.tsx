/*
 * Edits a group of menu options in a drawer and saves it as a whole. The draft lives in the form:
 * changes to the rule, the options and the dishes only replace values there, and nothing is sent
 * until the save, when `inputOf` turns the draft into the input of the call. Each render derives
 * from the same draft the problem that blocks saving and the sentence that tells how the group
 * will be asked. The groups that come back go to `onSaved`.
 */
import { Plus } from 'lucide-react';
import { useRef } from 'react';
import type { ListedGroup } from '../../../main/services/catalogue/modifiers/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import {
  Button,
  ChipRow,
  FormDrawer,
  FormGrid,
  moveItem,
  NumberField,
  RemovableChip,
  Section,
  TextField,
  useForm,
} from '../../kit/index.ts';
import { ProductPicker } from '../catalogue/index.ts';
import { blankOption, draftProblem, type GroupDraft, inputOf, ruleOf, wholeCount } from './groupDraft.ts';
import { groupRuleLabel } from './groupRuleLabel.ts';
import { OptionEditor } from './OptionEditor.tsx';

type Props = { initial: GroupDraft; onSaved: (groups: ListedGroup[]) => void; onClose: () => void };

/**
 * Pairs a field of the draft with its part of the text keys: `min_select` is labelled by
 * `products.modifiers.field.min` and explained by `products.modifiers.field.min_hint`. `as const`
 * keeps the exact names, which the typed form and translator need.
 */
const RULE_FIELDS = [
  ['min_select', 'min'],
  ['max_select', 'max'],
  ['free_quantity', 'free'],
] as const;

/** One group of menu options: its rule, its options and the dishes that it is asked about. */
export function GroupEditor({ initial, onSaved, onClose }: Props) {
  const translator = useT();
  const { t, tk } = translator;
  const form = useForm({
    initial,
    save: (draft) => call('restaurant.saveModifierGroup', inputOf(draft)),
    // Has to be a function: `form` is not assigned yet while `useForm` runs, so reading it at once
    // would throw. The written return type keeps TypeScript from having to infer the type of
    // `form` from itself.
    done: (): string => t('products.modifiers.toast.saved', { name: form.values.name.trim() }),
    failed: t('products.modifiers.toast.save_failed'),
    onSaved,
    onClose,
  });
  const draft = form.values;
  const { options, products } = draft;
  const name = draft.name.trim();
  // Worked out anew on each render. While there is a problem, the drawer cannot save and its text
  // stands beside the actions, so the two cannot disagree.
  const problem = draftProblem(draft);

  // The id decides between new and existing, not the name. An existing group whose name has just
  // been cleared gets a title without a name, not one with a gap.
  function title(): string {
    if (!draft.id) return t('products.modifiers.drawer.new_title');
    return name
      ? t('products.modifiers.drawer.edit_title', { name })
      : t('products.modifiers.drawer.edit_title_unnamed');
  }

  // Remembers the row added last, so that this one takes the focus and not the others. A ref is
  // enough, because the `form.set` that follows causes the render in which it is read.
  const addedKey = useRef('');
  function addOption() {
    const row = blankOption();
    addedKey.current = row.key;
    form.set({ options: [...options, row] });
  }

  // Changes to the options build new arrays and leave the old draft untouched: with three options,
  // a patch at place 1 replaces the second, and a step of -1 there moves it to place 0. Rows are
  // keyed by `row.key` and not by place, so a moved row keeps its own inputs. Leaving a rule field
  // rewrites it with the number that `wholeCount` reads from it. The picker excludes dishes
  // already chosen, which keeps their ids unique as chip keys.
  return (
    <FormDrawer
      form={form}
      size="lg"
      title={title()}
      saveLabel={t('products.modifiers.save_group')}
      canSave={!problem}
      enterSaves={false}
      actions={
        <span role="status" className="muted menu-option-problem">
          {problem && tk(problem.key, problem.params)}
        </span>
      }
    >
      <TextField
        {...form.field('name')}
        required
        autoFocus
        maxLength={120}
        label={t('products.modifiers.field.name')}
        placeholder={t('products.modifiers.field.name_placeholder')}
      />
      <FormGrid columns={3}>
        {RULE_FIELDS.map(([field, key]) => (
          <NumberField
            key={field}
            {...form.field(field)}
            label={t(`products.modifiers.field.${key}`)}
            hint={t(`products.modifiers.field.${key}_hint`)}
            onBlur={() => form.set({ [field]: String(wholeCount(draft[field])) })}
          />
        ))}
      </FormGrid>
      <p className="muted">
        {t('products.modifiers.asked_as', { rule: groupRuleLabel(translator, ruleOf(draft)) })}
      </p>

      <Section title={t('products.modifiers.options_heading')}>
        {options.map((row, place) => (
          <OptionEditor
            key={row.key}
            row={row}
            first={place === 0}
            last={place === options.length - 1}
            autoFocus={row.key === addedKey.current}
            onChange={(patch) => form.set({ options: options.with(place, { ...row, ...patch }) })}
            onMove={(step) => form.set({ options: moveItem(options, place, place + step) })}
            onRemove={() => form.set({ options: options.toSpliced(place, 1) })}
          />
        ))}
        <div>
          <Button type="button" size="sm" icon={Plus} onClick={addOption}>
            {t('products.modifiers.option.add')}
          </Button>
        </div>
      </Section>

      <Section
        title={t('products.modifiers.dishes.heading')}
        hint={products.length === 0 && t('products.modifiers.dishes.none')}
      >
        {products.length > 0 && (
          <ChipRow aria-label={t('products.modifiers.dishes.heading')}>
            {products.map((dish) => (
              <RemovableChip
                key={dish.id}
                label={dish.name}
                removeLabel={t('products.modifiers.dishes.remove', { name: dish.name })}
                onRemove={() => form.set({ products: products.filter((other) => other !== dish) })}
              />
            ))}
          </ChipRow>
        )}
        <ProductPicker
          wholeProduct
          limit={20}
          placeholder={t('products.modifiers.dishes.add')}
          exclude={(product) => products.some(({ id }) => id === product.id)}
          onPick={({ product }) =>
            form.set({ products: [...products, { id: product.id, name: product.name }] })
          }
        />
      </Section>
    </FormDrawer>
  );
}
