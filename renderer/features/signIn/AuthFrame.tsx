/*
 * Draws the sign-in window around whatever form it is given. `AuthScreen` takes the design from
 * the app's state, asks `layoutFor` for the layout of this screen and measures the window;
 * `AuthFrame` then picks one of four arrangements from layout and width. Width comes in as a prop
 * and is not measured again below, so a preview can pass a smaller one. One rotation is made here
 * and handed down, which keeps pictures, captions and controls on the same step. Every arrangement
 * ends in `Form`, which tells the form through context what the frame shows already.
 */
import type { CSSProperties, ReactNode } from 'react';

import {
  BUILT_IN_CAPTIONS,
  layoutFor,
  resolveSignIn,
  type SignInCaption,
  type SignInDesign,
  type SignInLayout,
  type SignInScreen,
} from '../../../shared/signIn/design.ts';
import { SIGN_IN_INK } from '../../../shared/signIn/veil.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { BrandMark, useSurface, ZorvalineLogo } from '../../kit/index.ts';
import { PageMotif } from '../../theme/Motif.tsx';
import { AuthLinks } from './AuthLinks.tsx';
import { AuthMedia } from './AuthMedia.tsx';
import { Captions } from './Captions.tsx';
import { AuthFrameContext, type FrameContext } from './frameContext.tsx';
import { groundStyle, Pattern, Scrim, veilOf } from './ground.tsx';
import { RotationControls } from './RotationControls.tsx';
import { type Rotation, useRotation } from './rotation.ts';
import './frame.css';

/** From here a panel or words have room beside the form. */
const SPLIT_MIN_WIDTH = 1024;
/**
 * Below this the strip in `Centred` tells `AuthMedia` that it is as wide as the window, and from
 * here on that it is `STRIP_WIDTH` wide: 390 for a window of 390, 440 for one of 1200. The number
 * only steers which picture file is loaded; the drawn size is left to the stylesheet.
 */
const PHONE_WIDTH = 768;
const STRIP_WIDTH = 440;

/** Of a business that chose nothing, and until the first answer. */
const DEFAULT_RESOLVED: SignInDesign = resolveSignIn({});

type AuthScreenProps = {
  screen: SignInScreen;
  /** The trade whose drawing lies behind the form: the business's own unless given, none for null. */
  motif?: string | null;
  children: ReactNode;
};

/** A whole window that asks people who they are, dressed as the business designed it. */
export function AuthScreen({ screen, motif, children }: AuthScreenProps) {
  const design = useApp((app) => app.sign_in) ?? DEFAULT_RESOLVED;
  const { width } = useSurface();
  return (
    <div className="auth-window">
      <AuthFrame design={design} layout={layoutFor(design, screen)} width={width} motif={motif}>
        {children}
      </AuthFrame>
    </div>
  );
}

export type AuthFrameProps = {
  design: SignInDesign;
  layout: SignInLayout;
  /** Of the window, or of the one that a preview stands for. */
  width: number;
  /**
   * Undefined and null mean different things, as in `AuthScreenProps`, so pass it on as it came.
   * `Cover` does not use it.
   */
  motif?: string | null;
  children: ReactNode;
};

/**
 * The same props for all four arrangements, so that `AuthFrame` can choose a component first and
 * render it in one place.
 */
type ArrangementProps = AuthFrameProps & { captions: readonly SignInCaption[]; rotation: Rotation };

export function AuthFrame(props: AuthFrameProps) {
  const { design, layout, width } = props;
  const { t } = useT();
  // Built during render, so the words follow a change of language.
  const builtIn = BUILT_IN_CAPTIONS.map(({ id }) => ({
    title: t(`staff.license.highlight.${id}.title`),
    body: t(`staff.license.highlight.${id}.body`),
  }));
  // All or nothing: a single caption of the business's own replaces the whole built-in set.
  const captions = design.captions.length > 0 ? design.captions : builtIn;
  // The longer of the two lists sets the number of steps. With 3 slides and 5 captions there are
  // 5, and `AuthMedia` wraps the index, so steps 3 and 4 show slides 0 and 1 again.
  const rotation = useRotation(Math.max(slidesOf(design), captions.length), design.captionSeconds);

  // The order matters. A split layout too narrow for two sides becomes a banner if the design asks
  // for one, and otherwise falls through to `Centred`: at 800 wide, `Split` is out and `mobile`
  // decides. A cover stays a cover at any width and adapts by itself.
  const Arrangement =
    layout === 'split' && width >= SPLIT_MIN_WIDTH
      ? Split
      : layout === 'split' && design.mobile === 'banner'
        ? Banner
        : layout === 'cover'
          ? Cover
          : Centred;
  // The cast is needed because `CSSProperties` does not know custom properties such as `--night`.
  return (
    <div className="auth" style={{ '--night': SIGN_IN_INK.dark } as CSSProperties}>
      <Arrangement {...props} captions={captions} rotation={rotation} />
    </div>
  );
}

/**
 * A design may still hold slides while another medium is chosen. They count as 0 then, so they
 * neither lengthen the rotation nor bring up controls.
 */
function slidesOf({ media, slides }: SignInDesign): number {
  return media === 'slides' ? slides.length : 0;
}

/** The form over its links, told what the frame shows already. */
function Form({
  design,
  children,
  surface,
  ...frame
}: FrameContext & { design: SignInDesign; surface?: boolean; children: ReactNode }) {
  // `frame` is what remains of the props, `logoOnForm` and `vendorOnMedia`. An empty string writes
  // the `data-on-surface` attribute and undefined leaves it out, so a stylesheet can test for its
  // presence.
  return (
    <AuthFrameContext value={frame}>
      <main className="auth-form" data-on-surface={surface ? '' : undefined}>
        {children}
        <AuthLinks design={design} />
      </main>
    </AuthFrameContext>
  );
}

function CornerLogo() {
  return (
    <div className="auth-corner">
      <BrandMark placement="login" size={40} />
    </div>
  );
}

function Split({ design, width, motif, captions, rotation, children }: ArrangementProps) {
  return (
    <div className="auth-split" data-side={design.imageSide}>
      <AuthPanel design={design} width={width} captions={captions} rotation={rotation} />
      <div className="auth-side motif-host">
        <PageMotif type={motif} />
        {design.logoPosition === 'corner' && <CornerLogo />}
        <Form design={design} logoOnForm={design.logoPosition === 'form'} vendorOnMedia>
          {children}
        </Form>
      </div>
    </div>
  );
}

/** The media beside the form, with what the business says over them. */
function AuthPanel({
  design,
  width,
  captions,
  rotation,
}: Pick<ArrangementProps, 'design' | 'width' | 'captions' | 'rotation'>) {
  const { t } = useT();
  // Ink, scrim and logo theme come from the same veil, so words and logo match the ground that is
  // laid under them.
  const veil = veilOf(design);
  // Takes 44% of the window up to 560: 528 at a width of 1200, and 560 from about 1273 on. The
  // media get the same number to choose their file by.
  const panelWidth = Math.min(560, 0.44 * width);
  // The built-in tagline stands in only when the business wrote neither line. With a headline
  // alone, its own empty tagline is kept, so that our words don't end up under theirs.
  const tagline = design.headline || design.tagline ? design.tagline : t('staff.license.tagline');
  return (
    <aside className="auth-panel" style={{ width: panelWidth, color: veil.ink }}>
      <AuthMedia design={design} rotation={rotation} boxWidth={panelWidth} windowWidth={width} />
      <Scrim {...veil} />
      <div className="auth-words">
        {design.logoPosition === 'media' ? (
          <BrandMark placement="login" size={56} theme={veil.theme} />
        ) : (
          <ZorvalineLogo size={36} reverse={veil.theme === 'dark'} />
        )}
        {design.headline && <h2>{design.headline}</h2>}
        <p>{tagline}</p>
      </div>
      <Captions
        captions={captions}
        rotation={rotation}
        slides={slidesOf(design)}
        showDots={design.showDots}
        showArrows={design.showArrows}
      />
    </aside>
  );
}

/**
 * Stands in for `Split` on narrow windows, with the media across the full width above the form.
 * Captions and rotation controls are not drawn here; slides can still be swiped.
 */
function Banner({ design, width, motif, rotation, children }: ArrangementProps) {
  const veil = veilOf(design);
  return (
    <div className="auth-column motif-host">
      <header className="auth-banner" style={{ color: veil.ink }}>
        <AuthMedia design={design} rotation={rotation} boxWidth={width} windowWidth={width} />
        <Scrim {...veil} />
        {design.logoPosition === 'media' && <BrandMark placement="login" size={40} theme={veil.theme} />}
        {design.headline && <h2>{design.headline}</h2>}
      </header>
      <PageMotif type={motif} />
      <Form design={design} logoOnForm={design.logoPosition === 'form'} vendorOnMedia={false}>
        {children}
      </Form>
    </div>
  );
}

function Cover({ design, width, captions, rotation, children }: ArrangementProps) {
  const veil = veilOf(design);
  const slides = slidesOf(design);
  // Spread into `Captions` when the words stand beside the form, or into the controls at the foot
  // when they don't, so both obey the same switches.
  const controls = { slides, showDots: design.showDots, showArrows: design.showArrows };
  // Needs both the room and a form that is off centre. Otherwise `data-form` is left out, the
  // captions are dropped, and two or more slides get their controls at the foot instead.
  const beside = width >= SPLIT_MIN_WIDTH && design.formPosition !== 'centre';
  const logo = design.logoPosition === 'media';
  // The words are also rendered when only `beside` holds, because the captions live inside them.
  // `data-glass` turns false into undefined, as React would otherwise write the text "false" and
  // the attribute would still be present.
  return (
    <div className="auth-cover" data-form={beside ? design.formPosition : undefined}>
      <AuthMedia design={design} rotation={rotation} boxWidth={width} windowWidth={width} />
      <Scrim {...veil} />
      {design.logoPosition === 'corner' && <CornerLogo />}
      <div className="auth-cover-room">
        {(design.headline || design.tagline || logo || beside) && (
          <div className="auth-words" style={{ color: veil.ink }}>
            {logo && <BrandMark placement="login" size={56} theme={veil.theme} />}
            {design.headline && <h2>{design.headline}</h2>}
            {design.tagline && <p>{design.tagline}</p>}
            {beside && <Captions captions={captions} rotation={rotation} {...controls} />}
          </div>
        )}
        <div className="auth-cover-card" data-glass={design.glass || undefined} data-on-surface="">
          <Form design={design} logoOnForm={design.logoPosition === 'form'} vendorOnMedia={false}>
            {children}
          </Form>
        </div>
        {!beside && slides >= 2 && (
          <div className="auth-cover-foot" style={{ color: veil.ink }}>
            <RotationControls rotation={rotation} count={slides} kind="slide" {...controls} />
          </div>
        )}
      </div>
    </div>
  );
}

/**
 * The arrangement for everything that is neither split, banner nor cover. A logo placed on the
 * media moves onto the form here, since nothing is drawn over the strip; only a corner logo stays
 * off the form.
 */
function Centred({ design, width, motif, rotation, children }: ArrangementProps) {
  const { media } = design;
  // Colour and pattern fill the whole column and replace the motif, and the form is then marked as
  // lying on a surface.
  const coloured = media === 'colour' || media === 'pattern';
  // Leaves image, video and slides for the strip. A scene gets no strip, only the motif behind the
  // form.
  const hasStrip = !coloured && media !== 'scene';
  return (
    <div className="auth-column motif-host" style={coloured ? groundStyle(design) : undefined}>
      {media === 'pattern' && <Pattern design={design} />}
      {!coloured && <PageMotif type={motif} />}
      {design.logoPosition === 'corner' && <CornerLogo />}
      {hasStrip && (
        <div className="auth-strip">
          <div className="auth-strip-box">
            <AuthMedia
              design={design}
              rotation={rotation}
              boxWidth={width < PHONE_WIDTH ? width : STRIP_WIDTH}
              windowWidth={width}
            />
          </div>
          <RotationControls
            rotation={rotation}
            count={slidesOf(design)}
            kind="slide"
            showDots={design.showDots}
            showArrows={design.showArrows}
          />
        </div>
      )}
      <Form
        design={design}
        surface={coloured}
        logoOnForm={design.logoPosition !== 'corner'}
        vendorOnMedia={false}
      >
        {children}
      </Form>
    </div>
  );
}
