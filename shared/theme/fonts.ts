/*
 * Holds the catalogue of typefaces as a record from a short key to a group, a label and a CSS font
 * stack, and derives from it the key type, the list of keys and a check for unknown values. A
 * stored value goes through isFontKey first, and only then can it index the catalogue with a known
 * type. Two stacks for Manrope and Quicksand and the monospaced one come from the shared defaults,
 * so they are edited there. The bundled names at the end are family names as the stacks spell
 * them, such as "Source Sans 3", not labels or keys.
 */
import { typographyDefaults } from './defaults.ts';

/** The interface typefaces a business can choose from, by the key that its settings store. */

export const fontGroupOrder = [
  'Bundled',
  'Neat and legible',
  'Rounded and friendly',
  'Geometric',
  'Condensed',
  'Serif',
  'Display',
  'Handwriting and playful',
  'Monospaced',
] as const;

/**
 * Derived from the array, so a misspelt group in the catalogue fails to compile. A new group has
 * to be added to the array before a face can use it.
 */
export type FontGroup = (typeof fontGroupOrder)[number];

/**
 * A face does not know its own key; that is only the property name in fontChoices. Code that
 * passes a face along and later needs to store the choice must carry the key beside it.
 */
export type FontFace = {
  /**
   * Each face belongs to one group only. The condensed cut of Roboto, for instance, is a separate
   * entry under "Condensed" and not a variant of the one under "Neat and legible".
   */
  group: FontGroup;
  /** The family's own name, sometimes followed by " · " and a short description. */
  label: string;
  /**
   * A CSS font-family list: the browser takes the first family that is available and moves on for
   * characters it lacks, so order is preference. Each stack ends in a generic family such as
   * sans-serif, which guarantees that something is drawn. For Franklin Gothic, a device with
   * neither of the first two families reaches the bundled Libre Franklin before Helvetica Neue.
   * Names such as 'Bodoni 72' need their quotes, because an unquoted word in CSS cannot begin with
   * a digit.
   */
  stack: string;
};

/**
 * Keeps the entries below short and has the compiler check each group against FontGroup. Label and
 * stack are both plain strings, so swapping them would still compile; the order of the arguments
 * has to be watched by hand.
 */
function face(group: FontGroup, label: string, stack: string): FontFace {
  return { group, label, stack };
}

/**
 * The keys are what gets stored, so renaming or removing one makes isFontKey refuse values saved
 * under it; labels and stacks can change freely. Keys do not always resemble the label: "neutral"
 * is Inter, "slab" is Rockwell, and "sans" is Manrope, although typographyDefaults.sans is the
 * Quicksand stack used by "quicksand". The closing satisfies checks every entry yet keeps the
 * exact keys; annotating the constant as Record<string, FontFace> would widen FontKey to any
 * string.
 */
export const fontChoices = {
  sans: face('Bundled', 'Manrope · the one this was designed in', typographyDefaults.manrope),
  system: face('Bundled', 'The system font', "system-ui, -apple-system, 'Segoe UI', Roboto, sans-serif"),
  neutral: face(
    'Neat and legible',
    'Inter',
    "Inter, 'Segoe UI', Roboto, 'Liberation Sans', Arial, sans-serif",
  ),
  jakarta: face(
    'Neat and legible',
    'Plus Jakarta Sans · close to General Sans',
    "'Plus Jakarta Sans', Manrope, 'Segoe UI', Roboto, Arial, sans-serif",
  ),
  grotesque: face(
    'Neat and legible',
    'Helvetica · plainer and a little wider',
    "'Helvetica Neue', Helvetica, Arial, 'Liberation Sans', sans-serif",
  ),
  humanist: face(
    'Neat and legible',
    'Optima · softer letterforms',
    "Optima, Candara, 'Segoe UI', 'Gill Sans', 'Trebuchet MS', sans-serif",
  ),
  wide: face(
    'Neat and legible',
    'Verdana · easiest to read on a small screen',
    "Verdana, 'DejaVu Sans', Geneva, Tahoma, sans-serif",
  ),
  segoe: face('Neat and legible', 'Segoe UI', "'Segoe UI', 'Selawik', 'Noto Sans', system-ui, sans-serif"),
  roboto: face('Neat and legible', 'Roboto', "Roboto, 'Droid Sans', 'Noto Sans', 'Segoe UI', sans-serif"),
  opensans: face('Neat and legible', 'Open Sans', "'Open Sans', 'Noto Sans', 'Segoe UI', Roboto, sans-serif"),
  notosans: face('Neat and legible', 'Noto Sans', "'Noto Sans', 'Open Sans', 'Segoe UI', Roboto, sans-serif"),
  lato: face('Neat and legible', 'Lato', "Lato, 'Segoe UI', 'Helvetica Neue', Arial, sans-serif"),
  sourcesans: face(
    'Neat and legible',
    'Source Sans',
    "'Source Sans 3', 'Source Sans Pro', 'Segoe UI', 'Noto Sans', sans-serif",
  ),
  ptsans: face('Neat and legible', 'PT Sans', "'PT Sans', 'Trebuchet MS', 'Segoe UI', Arial, sans-serif"),
  tahoma: face('Neat and legible', 'Tahoma', "Tahoma, Geneva, Verdana, 'DejaVu Sans', sans-serif"),
  trebuchet: face(
    'Neat and legible',
    'Trebuchet',
    "'Trebuchet MS', 'Lucida Grande', 'Liberation Sans', Tahoma, sans-serif",
  ),
  lucida: face(
    'Neat and legible',
    'Lucida',
    "'Lucida Grande', 'Lucida Sans Unicode', 'Lucida Sans', 'Segoe UI', sans-serif",
  ),
  franklin: face(
    'Neat and legible',
    'Franklin Gothic',
    "'Franklin Gothic Book', 'Franklin Gothic Medium', 'Libre Franklin', 'Helvetica Neue', sans-serif",
  ),
  gillsans: face(
    'Neat and legible',
    'Gill Sans',
    "'Gill Sans', 'Gill Sans MT', Calibri, 'Segoe UI', sans-serif",
  ),
  avenir: face('Neat and legible', 'Avenir', "'Avenir Next', Avenir, Corbel, 'Segoe UI', sans-serif"),
  calibri: face('Neat and legible', 'Calibri', "Calibri, Carlito, 'Segoe UI', 'Gill Sans', sans-serif"),
  corbel: face('Neat and legible', 'Corbel', "Corbel, 'Avenir Next', 'Segoe UI', sans-serif"),
  candara: face('Neat and legible', 'Candara', "Candara, Optima, 'Segoe UI', sans-serif"),
  seravek: face('Neat and legible', 'Seravek', "Seravek, 'Gill Sans Nova', Ubuntu, Calibri, sans-serif"),
  ubuntu: face('Neat and legible', 'Ubuntu', "Ubuntu, 'Ubuntu Sans', Cantarell, 'Segoe UI', sans-serif"),
  dejavu: face(
    'Neat and legible',
    'DejaVu Sans',
    "'DejaVu Sans', Verdana, 'Bitstream Vera Sans', sans-serif",
  ),
  ebrima: face('Neat and legible', 'Ebrima', "Ebrima, 'Nirmala UI', 'Segoe UI', sans-serif"),
  rounded: face(
    'Rounded and friendly',
    'System rounded',
    "ui-rounded, 'SF Pro Rounded', 'Segoe UI Variable Display', 'Varela Round', system-ui, sans-serif",
  ),
  varela: face(
    'Rounded and friendly',
    'Varela Round',
    "'Varela Round', 'SF Pro Rounded', Quicksand, sans-serif",
  ),
  quicksand: face('Rounded and friendly', 'Quicksand', typographyDefaults.sans),
  comfortaa: face('Rounded and friendly', 'Comfortaa', "Comfortaa, Quicksand, 'Varela Round', sans-serif"),
  nunito: face('Rounded and friendly', 'Nunito', "Nunito, 'Nunito Sans', Quicksand, 'Segoe UI', sans-serif"),
  chalkboard: face(
    'Rounded and friendly',
    'Chalkboard',
    "'Chalkboard SE', Chalkboard, 'Comic Sans MS', 'Comic Neue', sans-serif",
  ),
  geometric: face(
    'Geometric',
    'Futura',
    "Futura, 'Century Gothic', 'URW Gothic', 'Trebuchet MS', sans-serif",
  ),
  centurygothic: face(
    'Geometric',
    'Century Gothic',
    "'Century Gothic', 'URW Gothic', Futura, 'Questrial', sans-serif",
  ),
  poppins: face('Geometric', 'Poppins', "Poppins, 'Century Gothic', Futura, 'Segoe UI', sans-serif"),
  montserrat: face('Geometric', 'Montserrat', "Montserrat, 'Gill Sans Nova', 'Segoe UI', sans-serif"),
  raleway: face('Geometric', 'Raleway', "Raleway, 'Century Gothic', 'Segoe UI', sans-serif"),
  compact: face(
    'Condensed',
    'Condensed',
    "'Avenir Next Condensed', 'Roboto Condensed', 'Liberation Sans Narrow', 'Arial Narrow', sans-serif",
  ),
  robotocondensed: face(
    'Condensed',
    'Roboto Condensed',
    "'Roboto Condensed', 'Liberation Sans Narrow', 'Arial Narrow', sans-serif",
  ),
  arialnarrow: face(
    'Condensed',
    'Arial Narrow',
    "'Arial Narrow', 'Liberation Sans Narrow', 'Helvetica Neue Condensed', sans-serif",
  ),
  oswald: face('Condensed', 'Oswald', "Oswald, 'Roboto Condensed', 'Arial Narrow', sans-serif"),
  barlowcondensed: face(
    'Condensed',
    'Barlow Condensed',
    "'Barlow Condensed', 'Roboto Condensed', 'Arial Narrow', sans-serif",
  ),
  serif: face('Serif', 'Georgia', "Georgia, 'Iowan Old Style', 'Times New Roman', serif"),
  book: face(
    'Serif',
    'Palatino · gentler on the eye',
    "Palatino, 'Palatino Linotype', 'Book Antiqua', 'URW Palladio L', serif",
  ),
  times: face('Serif', 'Times', "'Times New Roman', Times, 'Liberation Serif', 'Nimbus Roman', serif"),
  garamond: face(
    'Serif',
    'Garamond',
    "Garamond, 'EB Garamond', 'Apple Garamond', 'Adobe Garamond Pro', serif",
  ),
  baskerville: face(
    'Serif',
    'Baskerville',
    "Baskerville, 'Baskerville Old Face', 'Libre Baskerville', serif",
  ),
  hoefler: face('Serif', 'Hoefler Text', "'Hoefler Text', 'Constantia', 'Cambria', Georgia, serif"),
  didot: face('Serif', 'Didot', "Didot, 'Bodoni MT', 'Playfair Display', 'Times New Roman', serif"),
  bodoni: face('Serif', 'Bodoni', "'Bodoni 72', 'Bodoni MT', Didot, 'Playfair Display', serif"),
  cambria: face('Serif', 'Cambria', "Cambria, Caladea, 'Hoefler Text', Georgia, serif"),
  constantia: face('Serif', 'Constantia', "Constantia, 'Hoefler Text', Cambria, Georgia, serif"),
  charter: face('Serif', 'Charter', "Charter, 'Bitstream Charter', 'Charis SIL', Georgia, serif"),
  iowan: face('Serif', 'Iowan Old Style', "'Iowan Old Style', 'Palatino Linotype', Georgia, serif"),
  newyork: face('Serif', 'New York', "'New York', ui-serif, 'Iowan Old Style', Georgia, serif"),
  merriweather: face('Serif', 'Merriweather', "Merriweather, 'PT Serif', Georgia, serif"),
  playfair: face('Serif', 'Playfair Display', "'Playfair Display', Didot, 'Bodoni MT', Georgia, serif"),
  ptserif: face('Serif', 'PT Serif', "'PT Serif', 'Liberation Serif', Georgia, serif"),
  bookman: face('Serif', 'Bookman', "'Bookman Old Style', Bookman, 'URW Bookman L', 'Book Antiqua', serif"),
  century: face(
    'Serif',
    'Century Schoolbook',
    "'Century Schoolbook', 'Century Schoolbook L', 'TeX Gyre Schola', Georgia, serif",
  ),
  sitka: face('Serif', 'Sitka', "Sitka, 'Sitka Text', Cambria, Georgia, serif"),
  slab: face(
    'Serif',
    'Rockwell · heavier and squarer',
    "Rockwell, 'Roboto Slab', 'Bitstream Vera Serif', Georgia, serif",
  ),
  superclarendon: face(
    'Serif',
    'Clarendon',
    "Superclarendon, 'Bookman Old Style', Rockwell, 'Roboto Slab', serif",
  ),
  impact: face('Display', 'Impact', "Impact, Haettenschweiler, 'Anton', 'Arial Black', sans-serif"),
  arialblack: face('Display', 'Arial Black', "'Arial Black', 'Archivo Black', Impact, sans-serif"),
  copperplate: face(
    'Display',
    'Copperplate',
    "Copperplate, 'Copperplate Gothic Light', 'Engravers MT', serif",
  ),
  phosphate: face('Display', 'Phosphate', "Phosphate, 'Gill Sans Nova', Impact, sans-serif"),
  cooperblack: face('Display', 'Cooper Black', "'Cooper Black', 'Cooper Std', 'Bookman Old Style', serif"),
  luminari: face('Display', 'Luminari', "Luminari, Papyrus, 'Herculanum', fantasy"),
  papyrus: face('Display', 'Papyrus', "Papyrus, 'Herculanum', Luminari, fantasy"),
  herculanum: face('Display', 'Herculanum', 'Herculanum, Papyrus, Luminari, fantasy'),
  comicsans: face(
    'Handwriting and playful',
    'Comic Sans',
    "'Comic Sans MS', 'Comic Neue', 'Chalkboard SE', cursive",
  ),
  bradley: face(
    'Handwriting and playful',
    'Bradley Hand',
    "'Bradley Hand', 'Segoe Script', 'Comic Sans MS', cursive",
  ),
  marker: face(
    'Handwriting and playful',
    'Marker Felt',
    "'Marker Felt', 'Permanent Marker', 'Comic Sans MS', cursive",
  ),
  noteworthy: face(
    'Handwriting and playful',
    'Noteworthy',
    "Noteworthy, 'Bradley Hand', 'Segoe Print', cursive",
  ),
  chalkduster: face(
    'Handwriting and playful',
    'Chalkduster',
    "Chalkduster, 'Chalkboard SE', 'Comic Sans MS', cursive",
  ),
  segoescript: face(
    'Handwriting and playful',
    'Segoe Script',
    "'Segoe Script', 'Bradley Hand', 'Lucida Handwriting', cursive",
  ),
  segoeprint: face(
    'Handwriting and playful',
    'Segoe Print',
    "'Segoe Print', 'Bradley Hand', 'Comic Sans MS', cursive",
  ),
  inkfree: face('Handwriting and playful', 'Ink Free', "'Ink Free', 'Segoe Print', 'Bradley Hand', cursive"),
  snell: face(
    'Handwriting and playful',
    'Snell Roundhand',
    "'Snell Roundhand', 'Savoye LET', 'Apple Chancery', 'Lucida Handwriting', cursive",
  ),
  applechancery: face(
    'Handwriting and playful',
    'Apple Chancery',
    "'Apple Chancery', 'Monotype Corsiva', 'Lucida Calligraphy', cursive",
  ),
  savoye: face(
    'Handwriting and playful',
    'Savoye',
    "'Savoye LET', 'Snell Roundhand', 'Monotype Corsiva', cursive",
  ),
  gabriola: face(
    'Handwriting and playful',
    'Gabriola',
    "Gabriola, 'Apple Chancery', 'Monotype Corsiva', cursive",
  ),
  trattatello: face(
    'Handwriting and playful',
    'Trattatello',
    "Trattatello, Papyrus, 'Segoe Script', fantasy",
  ),
  mono: face('Monospaced', 'JetBrains Mono · bundled', typographyDefaults.mono),
  typewriter: face(
    'Monospaced',
    'Courier · like a printed receipt',
    "'Courier New', Courier, 'Nimbus Mono PS', monospace",
  ),
  menlo: face('Monospaced', 'Menlo', "Menlo, Consolas, 'DejaVu Sans Mono', monospace"),
  consolas: face('Monospaced', 'Consolas', "Consolas, 'Liberation Mono', Menlo, monospace"),
  monaco: face('Monospaced', 'Monaco', "Monaco, 'Lucida Console', Consolas, monospace"),
  cascadia: face('Monospaced', 'Cascadia', "'Cascadia Code', 'Cascadia Mono', Consolas, Menlo, monospace"),
  sfmono: face('Monospaced', 'SF Mono', "'SF Mono', ui-monospace, Menlo, Consolas, monospace"),
  ptmono: face('Monospaced', 'PT Mono', "'PT Mono', 'DejaVu Sans Mono', Menlo, monospace"),
} satisfies Record<string, FontFace>;

/**
 * A union of the literal keys above, which grows and shrinks with the catalogue. DEFAULT_FONT is
 * written as its own literal, "quicksand", without reference to this type, so renaming that entry
 * means changing the default as well.
 */
export type FontKey = keyof typeof fontChoices;

/**
 * Object.keys is typed as returning plain strings, hence the cast, which holds because the
 * catalogue is a literal with no further keys. The order is the order of writing above. A key made
 * only of digits would break that, since JavaScript lists integer-like keys first.
 */
export const FONT_KEYS = Object.keys(fontChoices) as FontKey[];

/**
 * Meant for values of unknown origin, such as a stored setting: after a true result the compiler
 * lets the value index fontChoices. It compares keys, exactly and with case, so "neutral" passes
 * while the label "Inter" does not. It only answers yes or no; choosing a replacement is left to
 * the caller.
 */
export function isFontKey(value: unknown): value is FontKey {
  // The type test comes first because a property lookup turns other values into strings, so an
  // array holding just "lato" would otherwise pass. Object.hasOwn looks at the catalogue's own
  // entries only; the in operator would also accept inherited names such as "toString", for which
  // there is no face.
  return typeof value === 'string' && Object.hasOwn(fontChoices, value);
}

/** The families whose files ship with the program, so that they are always installed. */
export const BUNDLED_FACES: readonly string[] = [
  'Manrope',
  'JetBrains Mono',
  'Inter',
  'Roboto',
  'Open Sans',
  'Noto Sans',
  'Source Sans 3',
  'Libre Franklin',
  'Lato',
  'PT Sans',
  'Ubuntu',
  'Varela Round',
  'Quicksand',
  'Comfortaa',
  'Nunito',
  'Poppins',
  'Montserrat',
  'Raleway',
  'Roboto Condensed',
  'Oswald',
  'Barlow Condensed',
  'EB Garamond',
  'Merriweather',
  'Playfair Display',
  'PT Serif',
  'Plus Jakarta Sans',
];
