/*
 * Edits the list of pictures and the way they change from one to the next. Newly stored files are
 * added at the end, and the buttons and the drag grip both go through the same move function.
 * Nothing is kept here: each change puts a new slides array into the form, which then renders the
 * list again.
 */
import { ArrowDown, ArrowUp, Trash2 } from 'lucide-react';

import { MAX_SLIDES } from '../../../../shared/signIn/design.ts';
import { useT } from '../../../core/language.ts';
import { IconButton, logoSrc, moveItem, SelectField, ToggleField, useReorder } from '../../../kit/index.ts';
import { FilePick } from './FilePick.tsx';
import type { SignInFormProps } from './signInForm.ts';

/**
 * Each value is also the last part of a translation key, so a new transition needs a text of its
 * own.
 */
const TRANSITIONS = ['fade', 'slide'] as const;

/** The pictures that are shown in turn. */
export function SlideFields({ form }: SignInFormProps) {
  const { t } = useT();
  // Captions are matched to pictures by position. Moving or removing a picture leaves the captions
  // where they are, so the second caption title always stands beside whichever picture is second.
  // A missing or blank title is dropped, and the row then shows just its number.
  const { slides, captions } = form.values;
  // Both positions count from 0. The up button of the third row calls move(2, 1). The buttons are
  // disabled at the ends of the list, so they never ask for a place outside it.
  const move = (from: number, to: number) => form.set({ slides: moveItem(slides, from, to) });
  const { row, grip } = useReorder(move);
  return (
    <>
      <FilePick
        kind="image"
        label={t('settings.sign_in.slides')}
        hint={t('settings.sign_in.slides_hint', { max: MAX_SLIDES })}
        chooseLabel={t('settings.sign_in.add_slides')}
        room={MAX_SLIDES - slides.length}
        onStored={(added) => form.set({ slides: [...slides, ...added].slice(0, MAX_SLIDES) })}
      />
      {slides.length > 0 && (
        <ol className="sign-in-slides">
          {slides.map(({ path, small }, index) => (
            <li key={path} {...row(index)}>
              {grip(index, t('settings.sign_in.drag'))}
              <img className="media-thumb" src={logoSrc(small ?? path)} alt="" draggable={false} />
              <p>
                {[t('settings.sign_in.slide_n', { number: index + 1 }), captions[index]?.title.trim()]
                  .filter(Boolean)
                  .join(' · ')}
              </p>
              <IconButton
                icon={ArrowUp}
                label={t('settings.sign_in.move_up')}
                disabled={index === 0}
                onClick={() => move(index, index - 1)}
              />
              <IconButton
                icon={ArrowDown}
                label={t('settings.sign_in.move_down')}
                disabled={index === slides.length - 1}
                onClick={() => move(index, index + 1)}
              />
              <IconButton
                icon={Trash2}
                label={t('common.actions.remove')}
                onClick={() => form.set({ slides: slides.toSpliced(index, 1) })}
              />
            </li>
          ))}
        </ol>
      )}
      <SelectField
        {...form.field('transition')}
        label={t('settings.sign_in.transition')}
        options={TRANSITIONS.map((value) => ({ value, label: t(`settings.sign_in.transition.${value}`) }))}
      />
      <ToggleField {...form.field('show_dots')} label={t('settings.sign_in.show_dots')} />
      <ToggleField {...form.field('show_arrows')} label={t('settings.sign_in.show_arrows')} />
    </>
  );
}
