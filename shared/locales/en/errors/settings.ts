export const errorsSettings = {
  'errors.outlets.not_carried': '{product} is not sold at {outlet}.',
  'errors.outlets.not_an_outlet': 'That is not a selling location in this branch.',
} as const;
