export const errorsPeople = {
  'errors.auth.current_secret_wrong': 'Your current password or PIN is not right.',
  'errors.visibility.not_yours':
    'This record belongs to somebody else. Ask an administrator if you need to see everybody’s.',
  'errors.visibility.report_compares_people':
    'This report compares people, so it needs the right to see everybody’s records.',
} as const;
