/*
 * Turns a business's stored sign-in choices, together with what the platform offers, into one
 * finished design. Stored values may be absent or malformed, so resolveSignIn checks or defaults
 * them through the cleaning helpers. It settles the picture, slides and video first, because the
 * medium can only be chosen once it is known which of them exist. The result carries one general
 * layout and exceptions per screen, and layoutFor picks between the two.
 */
import { hex, numberWithin, pct, pick, usable } from './cleaning.ts';

/**
 * These arrays serve twice: the types below are derived from them, and resolveSignIn checks stored
 * values against them while running. A value added here is accepted by both at once.
 */
export const LAYOUTS = ['centred', 'split', 'cover'] as const;
export const MEDIA = ['scene', 'image', 'slides', 'video', 'colour', 'pattern'] as const;
export const PATTERNS = ['dots', 'grid', 'diagonal', 'waves'] as const;
export const FORM_POSITIONS = ['start', 'centre', 'end'] as const;
export const LOGO_POSITIONS = ['media', 'form', 'corner'] as const;
export const SIGN_IN_SCREENS = ['login', 'workspace'] as const;

export type SignInLayout = (typeof LAYOUTS)[number];
export type SignInMedia = (typeof MEDIA)[number];
export type SignInScreen = (typeof SIGN_IN_SCREENS)[number];
export type SignInCaption = { readonly title: string; readonly body: string };
export type SignInSlide = { readonly path: string; readonly small?: string | null };
export type SignInLink = { readonly label: string; readonly url: string };

/** The business's own choices as the settings keep them: anything may be missing, or from an older version. */
export type StoredSignIn = {
  /**
   * "platform" exists only in storage and means that the business follows the platform. It is not
   * in LAYOUTS, so it never reaches a finished design.
   */
  readonly layout?: 'platform' | SignInLayout;
  readonly image_path?: string | null;
  readonly image_small_path?: string | null;
  readonly image_side?: 'start' | 'end';
  readonly captions?: readonly Partial<SignInCaption>[];
  readonly caption_seconds?: number;
  readonly media?: SignInMedia;
  readonly image_fit?: 'cover' | 'contain';
  /**
   * A percentage from 0 to 100, as is focal_y; values outside are pulled to the nearer end.
   */
  readonly focal_x?: number;
  readonly focal_y?: number;
  readonly slides?: readonly SignInSlide[];
  readonly transition?: 'fade' | 'slide';
  readonly show_dots?: boolean;
  readonly show_arrows?: boolean;
  readonly video_path?: string | null;
  readonly video_url?: string | null;
  readonly poster_path?: string | null;
  readonly video_on_mobile?: boolean;
  readonly colour_from?: string | null;
  readonly colour_to?: string | null;
  readonly pattern?: (typeof PATTERNS)[number];
  readonly overlay_colour?: string;
  /**
   * A fraction, not a percentage: 0.62 is the default and 0.95 the most that resolveSignIn lets
   * through.
   */
  readonly overlay_opacity?: number;
  readonly form_position?: (typeof FORM_POSITIONS)[number];
  readonly glass?: boolean;
  readonly mobile?: 'banner' | 'hide';
  readonly logo_position?: (typeof LOGO_POSITIONS)[number];
  readonly headline?: string;
  readonly tagline?: string;
  readonly links?: readonly Partial<SignInLink>[];
  readonly language_switch?: boolean;
  /**
   * "default" means that the screen uses the general layout. It matches nothing in LAYOUTS, so
   * such a screen gets no entry in the finished design.
   */
  readonly screens?: Readonly<Partial<Record<SignInScreen, 'default' | SignInLayout>>>;
};

/** What the signed platform configuration offers to installations that made no choice. */
export type PlatformSignIn = {
  readonly sign_in?: {
    /**
     * Typed as any string because the value comes from outside; it becomes a SignInLayout only
     * when it matches one of LAYOUTS, and "centred" otherwise.
     */
    readonly layout?: string | null;
    readonly image_url?: string | null;
    readonly captions?: readonly Partial<SignInCaption>[] | null;
  } | null;
};

export const DEFAULT_SIGN_IN = {
  layout: 'platform',
  image_path: null,
  image_side: 'start',
  captions: [],
  caption_seconds: 7,
} as const satisfies StoredSignIn;

/** The defaults of the further choices, from which the settings form starts. */
export const SIGN_IN_EXTRAS = {
  show_dots: true,
  show_arrows: false,
  video_on_mobile: false,
  pattern: 'dots',
  overlay_colour: '#0b1020',
  overlay_opacity: 0.62,
  form_position: 'centre',
  glass: true,
  logo_position: 'form',
  language_switch: false,
  image_fit: 'cover',
  focal_x: 50,
  focal_y: 50,
  transition: 'fade',
  mobile: 'hide',
} as const satisfies StoredSignIn;

/** Every choice at its default. A patch merges, so a reset has to name them all. */
export const BLANK_SIGN_IN = {
  ...DEFAULT_SIGN_IN,
  ...SIGN_IN_EXTRAS,
  media: 'scene',
  image_small_path: null,
  slides: [],
  video_path: null,
  video_url: null,
  poster_path: null,
  colour_from: null,
  colour_to: null,
  headline: '',
  tagline: '',
  links: [],
  screens: { login: 'default', workspace: 'default' },
} as const satisfies Required<StoredSignIn>;

/**
 * Applied after slides without a path are dropped, so an unusable one does not take up a place.
 */
export const MAX_SLIDES = 8;
export const MAX_CAPTIONS = 8;
export const MAX_LINKS = 4;

/** The narrowest picture, in pixels, that looks good behind a whole window. */
export const SIGN_IN_MIN_WIDTH = 800;

/** The widths to which an uploaded picture is shrunk; the small copy serves narrow windows. */
export const SIGN_IN_IMAGE_WIDTHS = [2400, 1200] as const;

/** Shown, translated, where a design has no captions. */
export const BUILT_IN_CAPTIONS = [
  {
    id: 'offline',
    title: 'Works without internet',
    body: 'Sell, print and track stock offline. Nothing is lost when the connection drops.',
  },
  {
    id: 'any_business',
    title: 'One platform, any business',
    body: 'Supermarket, restaurant, pharmacy, laundry, repair centre, warehouse and more.',
  },
  {
    id: 'fast',
    title: 'Fast where it matters',
    body: 'Barcode to receipt in seconds, on a keyboard or a touchscreen.',
  },
] as const;

/** A complete design in which every value can be drawn as it stands. */
export type SignInDesign = {
  layout: SignInLayout;
  image: string | null;
  imageSide: 'start' | 'end';
  captions: SignInCaption[];
  captionSeconds: number;
  /** Whose layout is in force. */
  source: 'business' | 'platform' | 'default';
  media: SignInMedia;
  imageSmall: string | null;
  imageFit: 'cover' | 'contain';
  focal: { x: number; y: number };
  slides: SignInSlide[];
  transition: 'fade' | 'slide';
  showDots: boolean;
  showArrows: boolean;
  video: string | null;
  poster: string | null;
  videoOnMobile: boolean;
  colourFrom: string | null;
  colourTo: string | null;
  pattern: (typeof PATTERNS)[number];
  overlay: { colour: string; opacity: number };
  formPosition: (typeof FORM_POSITIONS)[number];
  glass: boolean;
  mobile: 'banner' | 'hide';
  logoPosition: (typeof LOGO_POSITIONS)[number];
  headline: string;
  tagline: string;
  links: SignInLink[];
  languageSwitch: boolean;
  /**
   * Holds only the screens with a layout of their own; an absent screen falls back to the general
   * layout.
   */
  screens: Partial<Record<SignInScreen, SignInLayout>>;
};

/**
 * The business's design, completed by the platform's where the business follows it. The screens know no
 * platform design and leave it out.
 */
export function resolveSignIn(
  branding: { readonly sign_in?: StoredSignIn | null },
  platform?: PlatformSignIn | null,
): SignInDesign {
  // The spread is shallow, and a key stored as null or undefined overwrites its default here. That
  // is why the fields are checked or defaulted again below. A null sign_in spreads as nothing.
  const own: StoredSignIn = { ...DEFAULT_SIGN_IN, ...branding.sign_in };
  const offered = platform?.sign_in;
  // Decides the layout and the reported source only. The platform's picture and captions fill gaps
  // even when the business has chosen its own layout.
  const followsPlatform = own.layout === 'platform';

  // With || an empty path counts as missing too, so the platform's picture, or null, takes its
  // place.
  const image = own.image_path || offered?.image_url || null;
  const ownCaptions = usable(own.captions);
  // Filtering comes before cutting: of ten slides, two of them without a path, all eight usable
  // ones remain.
  const slides = (own.slides ?? []).filter((slide) => slide.path).slice(0, MAX_SLIDES);
  // An uploaded file wins over an address when both are stored.
  const video = own.video_path || own.video_url || null;

  // Numbers are clamped rather than rejected: caption_seconds of 90 becomes 60, while text in its
  // place gives the default of 7. The small picture is kept only beside the business's own large
  // one, since otherwise it would belong to a different picture from the platform's. Colours that
  // are not six-digit hex become null, except the overlay's, which takes its default.
  return {
    layout: pick(followsPlatform ? offered?.layout : own.layout, LAYOUTS, 'centred'),
    image,
    imageSide: own.image_side === 'end' ? 'end' : 'start',
    captions: ownCaptions.length > 0 ? ownCaptions : usable(offered?.captions),
    captionSeconds: numberWithin(own.caption_seconds, 0, 60, DEFAULT_SIGN_IN.caption_seconds),
    source: !followsPlatform ? 'business' : offered ? 'platform' : 'default',
    media: drawableMedia(own.media, {
      image: image !== null,
      slides: slides.length > 0,
      video: video !== null,
    }),
    imageSmall: (own.image_path && own.image_small_path) || null,
    imageFit: own.image_fit === 'contain' ? 'contain' : 'cover',
    focal: {
      x: pct(own.focal_x, SIGN_IN_EXTRAS.focal_x),
      y: pct(own.focal_y, SIGN_IN_EXTRAS.focal_y),
    },
    slides,
    transition: own.transition === 'slide' ? 'slide' : 'fade',
    showDots: own.show_dots ?? SIGN_IN_EXTRAS.show_dots,
    showArrows: own.show_arrows ?? SIGN_IN_EXTRAS.show_arrows,
    video,
    poster: own.poster_path || null,
    videoOnMobile: own.video_on_mobile ?? SIGN_IN_EXTRAS.video_on_mobile,
    colourFrom: hex(own.colour_from),
    colourTo: hex(own.colour_to),
    pattern: pick(own.pattern, PATTERNS, SIGN_IN_EXTRAS.pattern),
    overlay: {
      colour: hex(own.overlay_colour) ?? SIGN_IN_EXTRAS.overlay_colour,
      opacity: numberWithin(own.overlay_opacity, 0, 0.95, SIGN_IN_EXTRAS.overlay_opacity),
    },
    formPosition: pick(own.form_position, FORM_POSITIONS, SIGN_IN_EXTRAS.form_position),
    glass: own.glass ?? SIGN_IN_EXTRAS.glass,
    mobile: own.mobile === 'banner' ? 'banner' : 'hide',
    logoPosition: pick(own.logo_position, LOGO_POSITIONS, SIGN_IN_EXTRAS.logo_position),
    headline: own.headline?.trim() ?? '',
    tagline: own.tagline?.trim() ?? '',
    links: safeLinks(own.links),
    languageSwitch: own.language_switch ?? SIGN_IN_EXTRAS.language_switch,
    screens: Object.fromEntries(
      SIGN_IN_SCREENS.flatMap((screen) =>
        LAYOUTS.filter((layout) => layout === own.screens?.[screen]).map((layout) => [screen, layout]),
      ),
    ),
  };
}

/** A medium whose picture, slides or video are missing gives way to one that can be drawn. */
function drawableMedia(
  wanted: SignInMedia | undefined,
  has: { readonly image: boolean; readonly slides: boolean; readonly video: boolean },
): SignInMedia {
  // The fallback must itself be drawable, so "image" is chosen only when there is a picture;
  // "scene" needs no stored file.
  const fallback = has.image ? 'image' : 'scene';
  const media = pick(wanted, MEDIA, fallback);
  // The three media that need content share their names with the keys of has, which allows the
  // lookup. Asking for "video" without one gives "image" if a picture exists and "scene" if not.
  // The other media pass unchanged.
  if (media === 'image' || media === 'slides' || media === 'video') return has[media] ? media : fallback;
  return media;
}

/** Anybody who opens the program can press these links, so only ordinary addresses pass. */
export function isSafeLink({ label, url }: SignInLink): boolean {
  // The pattern is anchored at the start and ignores case, so "TEL:" passes, while an address
  // without a scheme or with a leading space fails. Callers should trim first, as safeLinks does.
  return label.trim() !== '' && /^(https?|mailto|tel):/i.test(url);
}

/**
 * Trims, then filters, then cuts. With five links of which the first is refused, the other four
 * are all kept, because the refused one is gone before the limit counts.
 */
function safeLinks(links: StoredSignIn['links']): SignInLink[] {
  return (links ?? [])
    .map((link) => ({ label: link.label?.trim() ?? '', url: link.url?.trim() ?? '' }))
    .filter(isSafeLink)
    .slice(0, MAX_LINKS);
}

/**
 * Works on a resolved design, where screens contains real layouts only, so a missing entry is the
 * one case to handle.
 */
export function layoutFor(design: SignInDesign, screen: SignInScreen): SignInLayout {
  return design.screens[screen] ?? design.layout;
}
