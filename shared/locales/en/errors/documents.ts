export const errorsDocuments = {
  'errors.receipt.margin_too_wide': 'Margins on {paper} paper can be at most {max} mm on each side.',
  'errors.receipt.no_room':
    'Those side margins leave less than {min} mm to print on across {paper} paper. Make them narrower.',
  'errors.assets.sign_in_image_too_small':
    'That picture is too small for a screen. Use one at least {width} pixels wide.',
  'errors.assets.image_larger_than_2_mb_use': 'The image is larger than 2 MB. Use a smaller one.',
} as const;
