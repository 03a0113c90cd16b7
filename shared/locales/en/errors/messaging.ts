/**
 * Gives the English texts for problems with notifications, scheduled reports, support requests and
 * webhooks. None of them has a placeholder, so each can be shown as it stands, without values from
 * the caller. A text that gains a placeholder needs a value wherever its key is used. Where the
 * user can put things right, the text names the step, as with a paused webhook, which has to be
 * resumed before a test.
 */
export const errorsMessaging = {
  'errors.notifications_handlers.device_cannot_store_password_safely_so':
    'This device cannot store a password safely, so it was not saved.',
  'errors.notifications_handlers.report_does_not_exist': 'That report does not exist.',
  'errors.push.no_token': 'This device did not give what push notices need.',
  'errors.report_schedules.choose_account': 'Choose the customer or supplier whose statement is to be sent.',
  'errors.report_schedules.schedule_never_comes_round':
    'This schedule never comes round. Choose at least one day.',
  'errors.report_schedules.schedule_no_longer_exists': 'That schedule no longer exists.',
  'errors.report_schedules.send_time_not_valid_time': 'The time to send it is not a valid time.',
  'errors.support.describe_what_happened_so_somebody_act':
    'Describe what happened, so that somebody can act on it.',
  'errors.support.request_already_closed': 'This request is already closed.',
  'errors.support.say_few_words_what_problem': 'Say in a few words what the problem is.',
  'errors.webhooks.address_must_start_https': 'The address must start with https://.',
  'errors.webhooks.choose_least_one_thing_announce': 'Choose at least one event to send.',
  'errors.webhooks.paused': 'This webhook is paused. Resume it to send a test.',
  'errors.webhooks.not_web_address': 'That is not a web address.',
} as const;
