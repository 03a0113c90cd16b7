/**
 * Supplies what the assistant, its drafts, its findings and the morning brief say when something
 * cannot go ahead. The step_ texts differ from the rest: they are short labels without a full stop
 * for a lookup that is running, failed or was refused, so step_looking reports progress and no
 * error. Similar keys separate cases with different remedies: busy asks for another try in a
 * minute, while busy_here means an answer is still being written on this till and can be stopped.
 * Only module_off takes a value, {module}; the others can be shown without any. Menu paths such as
 * Settings › Modules are plain words and must follow the menus when those are renamed.
 */
export const errorsAi = {
  'errors.ai.proposal_expired': 'That draft has lapsed. Ask the assistant again if it is still wanted.',
  'errors.ai.brief_not_allowed': 'Your role does not set up the morning brief.',
  'errors.ai.brief_off': 'The morning brief is switched off.',
  'errors.ai.brief_other_device':
    'The morning brief is sent from another till. Send it from there, or switch it off and on again here.',
  'errors.ai.allowance_used': 'This month’s questions are used up. The allowance renews next month.',
  'errors.ai.busy': 'The assistant is busy just now. Try again in a minute.',
  'errors.ai.busy_here': 'The assistant is still answering here. Wait for it, or stop it first.',
  'errors.ai.chat_off':
    'Questions to the assistant are switched off for this business. An owner or administrator switches them on in Settings › AI assistant.',
  'errors.ai.conversation_not_found': 'That conversation was not found.',
  'errors.ai.failed': 'The assistant could not answer. Try again.',
  'errors.ai.findings_off':
    'Findings are switched off for this business. Switch them on in Settings › AI assistant.',
  'errors.ai.insight_not_found': 'That finding is not there any more.',
  'errors.ai.not_enabled': 'The assistant is not switched on for this business.',
  'errors.ai.offline': 'The assistant needs the internet, and this till is offline.',
  'errors.ai.proposal_decided': 'That draft has already been approved or discarded.',
  'errors.ai.proposal_not_allowed': 'Your role does not approve this kind of draft. Ask somebody who may.',
  'errors.ai.proposal_not_found': 'That draft is not there any more.',
  'errors.ai.proposal_interrupted':
    'An earlier approval of this draft was cut short. Open the screen to see whether it went through.',
  'errors.ai.module_off': 'Switch the module “{module}” on first, in Settings › Modules.',
  'errors.ai.no_relay':
    'This till is not connected to the Zorvaline cloud service, which writes the assistant’s answers.',
  'errors.ai.service_off': 'The assistant is not available at the moment.',
  'errors.ai.step_failed': 'Could not look that up',
  'errors.ai.step_looking': 'Looking up figures…',
  'errors.ai.step_refused': 'Not something your role shows',
  'errors.ai.too_long': 'That took more looking up than one question allows. Ask for a smaller part of it.',
} as const;
