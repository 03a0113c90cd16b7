/**
 * Words the refusals for receipt margins and for pictures or other media files. Most limits arrive
 * through slots such as {max}, {min}, {width} and {mb}, so the text follows the value that the
 * check used. The 2 MB picture limit is the exception: it is written into both the key and the
 * text, and a change to that limit has to be made here by hand. The list of picture formats is
 * fixed text in the same way.
 */
export const errorsDocuments = {
  'errors.receipt.margin_too_wide': 'Margins on {paper} paper can be at most {max} mm on each side.',
  'errors.receipt.no_room':
    'Those side margins leave less than {min} mm to print on across {paper} paper. Make them narrower.',
  'errors.assets.sign_in_image_too_small':
    'That picture is too small for a screen. Use one at least {width} pixels wide.',
  'errors.assets.image_larger_than_2_mb_use': 'The image is larger than 2 MB. Use a smaller one.',
  'errors.assets.choose_png_jpg_gif_webp_bmp': 'Choose a PNG, JPG, GIF, WebP or BMP picture.',
  'errors.assets.display_media_size': 'That file is too large. It can be at most {mb} MB.',
  'errors.assets.display_media_type': 'That kind of file cannot be shown on the display.',
  'errors.assets.file_could_no_longer_found': 'That file could no longer be found.',
  'errors.assets.not_file': 'That is not a file.',
  'errors.receipt.admin_only': 'Only somebody who may set up receipts can change this.',
} as const;
