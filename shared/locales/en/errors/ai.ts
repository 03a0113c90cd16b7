export const errorsAi = {
  'errors.ai.proposal_expired': 'That draft has lapsed. Ask the assistant again if it is still wanted.',
  'errors.ai.brief_not_allowed': 'Your role does not set up the morning brief.',
  'errors.ai.brief_off': 'The morning brief is switched off.',
  'errors.ai.brief_other_device':
    'The morning brief is sent from another till. Send it from there, or switch it off and on again here.',
} as const;
