/**
 * The code of every refusal. Services throw them and screens compare them, so a misspelt one compiles on
 * neither side. Add a new code on a line of its own, in alphabetical order.
 */
// biome-ignore format: one code a line, so that additions from two branches merge
export type ErrorCode =
  | 'authorization_required'
  | 'biometric_disabled'
  | 'busy'
  | 'code_required'
  | 'duplicate'
  | 'forbidden'
  | 'in_use'
  | 'insufficient_stock'
  | 'invalid'
  | 'invalid_code'
  | 'invalid_credentials'
  | 'invalid_image'
  | 'invalid_media'
  | 'invalid_url'
  | 'main_business_type'
  | 'module_disabled'
  | 'no_shift'
  | 'no_warehouse'
  | 'not_carried'
  | 'not_found'
  | 'pin_shared'
  | 'schema'
  | 'serial_unknown'
  | 'shift_open'
  | 'two_step_required'
  | 'unauthenticated'
  | 'unexpected'
  | 'unit_needs_decimals'
  | 'unknown_channel'
  | 'user_inactive'
  | 'validation'
  | 'work_changed'
;
