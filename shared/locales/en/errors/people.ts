/**
 * Supplies the English texts for sign-in, roles, approvals, record visibility, avatars and
 * two-step codes. Most are full sentences, but the `who_…` entries are lower-case fragments
 * without a full stop, shaped to fill a slot such as `{who}`: level 2 named Finance with the role
 * Manager gives “Level 2, Finance, is approved by someone with the Manager role.” Limits such as 4
 * to 8 digits, 6 characters and 5 MB are written into the words, so changing a limit means
 * changing its text too. `pin_shared` and `pin_shared_sign_in` have one cause but different ways
 * out, so they are not interchangeable.
 */
export const errorsPeople = {
  'errors.auth.current_secret_wrong': 'Your current password or PIN is not right.',
  'errors.visibility.not_yours':
    'This record belongs to somebody else. Ask an administrator if you need to see everybody’s.',
  'errors.visibility.report_compares_people':
    'This report compares people, so it needs the right to see everybody’s records.',
  'errors.approvals.approved_earlier_level':
    'You approved an earlier level, so somebody else has to approve this one.',
  'errors.approvals.changed_meanwhile':
    '{reference} was changed meanwhile and now comes to {amount}. Look at it again before you approve it.',
  'errors.approvals.level_approved_by': 'Level {level}, {name}, is approved by {who}.',
  'errors.approvals.who_has_role_or_permissions':
    'someone with the {roles} role, or the {count} permissions it names',
  'errors.approvals.who_has_role': 'someone with the {roles} role',
  'errors.approvals.who_has_permissions': 'someone with the {count} permissions it names',
  'errors.approvals.who_may': 'someone allowed to {right}',
  'errors.approvals.no_level_waiting': 'No level of this request is waiting.',
  'errors.approvals.no_longer_waiting': 'This request is no longer waiting for a decision.',
  'errors.approvals.nothing_approved_area': 'Nothing is approved in the area “{area}”.',
  'errors.approvals.say_why_being_turned_down': 'Say why it is being turned down.',
  'errors.approvals.someone_else_must_approve': 'Someone else must approve what you asked for.',
  'errors.auth.account_signs_password_code_from':
    'This account signs in with a password and a code from the authenticator app.',
  'errors.auth.assign_least_one_role': 'Assign at least one role.',
  'errors.auth.authorization_failed': 'The approval failed. Check the PIN or password.',
  'errors.auth.branch_code_name_required': 'A branch needs a code and a name.',
  'errors.auth.device_cannot_check_fingerprint_face': 'This device cannot check a fingerprint or face.',
  'errors.auth.fingerprint_face_check_did_not_pass': 'The fingerprint or face check did not pass.',
  'errors.auth.full_name_required': 'Enter the person’s full name.',
  'errors.auth.grant_beyond_your_own': 'You cannot give permissions beyond your own: {permissions}.',
  'errors.auth.holders_role_so_give_them_another':
    '{holders, plural, one {# person holds this role, so give them another one first.} other {# people hold this role, so give them another one first.}}',
  'errors.auth.incorrect_pin': 'Incorrect PIN.',
  'errors.auth.not_picture': 'That is not a picture.',
  'errors.auth.last_super_admin':
    'Make somebody else a super admin first: without one, nobody could ever make another.',
  'errors.auth.only_super_admin_grant_super_admin': 'Only a super admin can make somebody a super admin.',
  'errors.auth.organization_not_set_up': 'The business has not been set up yet.',
  'errors.auth.own_secret_under_account':
    'Change your own password or PIN under My sign-in, where your present one is asked for.',
  'errors.auth.password_must_least_6_characters': 'A password must have at least 6 characters.',
  'errors.auth.person_not_set_up_sign_device': 'This person is not set up to sign in on this device.',
  'errors.auth.pin_must_4_8_digits': 'A PIN must be 4 to 8 digits.',
  'errors.auth.pin_shared': 'More than one person has that PIN. Approve with a username and password.',
  'errors.auth.pin_shared_sign_in':
    'More than one person has that PIN. Choose your name first, or sign in with your password.',
  'errors.auth.provide_pin_username_password': 'Enter a PIN, or a username and password.',
  'errors.auth.role_beyond_your_own': 'The role {role} holds permissions beyond your own: {permissions}.',
  'errors.auth.role_code_already_exists': 'There is already a role of that name.',
  'errors.auth.role_name_comes_application_so_cannot':
    '{role_name} comes with the application, so it cannot be deleted.',
  'errors.auth.too_many_tries': 'After several wrong tries, the next one has to wait {seconds} s.',
  'errors.auth.role_approves':
    'This role approves {module}. Choose who else does under Settings › Approval workflows first.',
  'errors.auth.role_name_required': 'A role needs a name.',
  'errors.auth.set_password_pin_new_user': 'Set a password or a PIN for a new person.',
  'errors.auth.super_admin_role_cannot_modified': 'The super admin role cannot be changed.',
  'errors.auth.unknown_permissions': 'There are no such permissions: {codes}.',
  'errors.auth.user_not_allowed_authorize_action': 'That person is not allowed to approve this.',
  'errors.auth.username_already_taken': 'That username is already taken.',
  'errors.auth.username_required': 'Enter a username.',
  'errors.auth.view_needs_open':
    'Seeing everybody’s records needs the permission to open them first: {codes}.',
  'errors.auth.you_cannot_disable_your_own_account': 'You cannot switch off your own account.',
  'errors.auth.you_not_assigned_branch': 'You are not assigned to that branch.',
  'errors.auth.only_branch_in_use': 'This is the only branch in use. Open another one first.',
  'errors.auth.people_only_in_branch':
    'These people work only in this branch: {names}. Give them another branch or switch off their accounts first.',
  'errors.avatars.avatar_not_one_choices': 'That avatar is not one of the choices.',
  'errors.avatars.choose_png_jpg_webp_gif_picture': 'Choose a PNG, JPG, WebP or GIF picture.',
  'errors.avatars.only_somebody_who_manages_users_change':
    'Only somebody who manages users can change another person’s picture.',
  'errors.avatars.picture_larger_than_5_mb_choose': 'The picture is larger than 5 MB. Choose a smaller one.',
  'errors.biometrics.fingerprint_face_sign_switched_off': 'Fingerprint and face sign-in is switched off.',
  'errors.biometrics.only_owner_somebody_who_manages_users':
    'Only the person themselves, or somebody who manages users, can remove this.',
  'errors.biometrics.password_not_right': 'That password is not right.',
  'errors.biometrics.person_not_set_up_fingerprint_face':
    'This person has not set up fingerprint or face sign-in on this device.',
  'errors.two_step.code_not_right': 'That code is not right.',
  'errors.two_step.code_not_right_already_been_used': 'That code is not right, or has already been used.',
  'errors.two_step.code_not_right_check_phones_clock':
    'That code is not right. Check that the phone’s clock is.',
  'errors.two_step.enter_six_digit_code_from_your': 'Enter the six-digit code from your authenticator app.',
  'errors.two_step.password_first':
    'Set a password first: with two-step sign-in, a PIN alone no longer signs you in.',
  'errors.two_step.start_setup_first': 'Start the set-up first.',
  'errors.two_step.two_step_sign_already_turn_off':
    'Two-step sign-in is already on. Turn it off first to set it up again.',
} as const;
