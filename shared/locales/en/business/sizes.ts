/**
 * Puts the unit after a file size; the caller picks the key that suits the number and passes it,
 * already scaled, as {size}.
 */
export const sizes = {
  'business.size.kb': '{size} KB',
  'business.size.mb': '{size} MB',
} as const;
