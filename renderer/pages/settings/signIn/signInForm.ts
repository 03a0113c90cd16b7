/*
 * Turns a stored design, in which parts may be absent, into the complete values that the form's
 * inputs need, and supplies the blank design for a reset by the same path.
 */
import {
  BLANK_SIGN_IN,
  type SignInCaption,
  type SignInLink,
  type SignInMedia,
  type SignInSlide,
  type StoredSignIn,
} from '../../../../shared/signIn/design.ts';
import type { FormState } from '../../../kit/index.ts';

/** The design with every choice filled in. */
export type SignInValues = Omit<Required<StoredSignIn>, 'media' | 'captions' | 'slides' | 'links'> & {
  /** Left open until the shop chooses, so that a supplier's picture still shows. */
  media: SignInMedia | undefined;
  captions: SignInCaption[];
  slides: SignInSlide[];
  links: SignInLink[];
};

export type SignInFormProps = { form: FormState<SignInValues> };

/**
 * Later spreads win, so stored choices replace the blank ones. The screens are merged one level
 * deeper; otherwise a stored design that names one screen would lose the defaults of the rest.
 * Lists are rebuilt as new arrays, and missing caption or link texts become ''.
 */
export function signInValues(stored: StoredSignIn): SignInValues {
  return {
    ...BLANK_SIGN_IN,
    ...stored,
    media: stored.media,
    captions: (stored.captions ?? []).map(({ title = '', body = '' }) => ({ title, body })),
    slides: [...(stored.slides ?? [])],
    links: (stored.links ?? []).map(({ label = '', url = '' }) => ({ label, url })),
    screens: { ...BLANK_SIGN_IN.screens, ...stored.screens },
  };
}

export function blankSignIn(): SignInValues {
  return signInValues(BLANK_SIGN_IN);
}
