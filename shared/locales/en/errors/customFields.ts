/**
 * Explains why a custom field, its choices, its limits, an attached file or an answer was not
 * accepted, and who may change or see them. Placeholders are case-sensitive and mirror the names
 * the caller passes, so {fieldKey}, {sameLabel_label} and {MAX_CUSTOM_FILE_KB} cannot be tidied
 * here alone; the last has no unit beside it, so the value must bring its own. With n = 1 the
 * plural gives “1 record has answered”, with 4 “4 records have answered”. The archived branch
 * carries its own leading space: yes yields “… on Products (archived).”, and anything else adds
 * nothing before the full stop.
 */
export const errorsCustomFields = {
  'errors.custom_fields.add_least_one_choice': 'Add at least one choice.',
  'errors.custom_fields.another_field_mod_label_already_stored':
    'Another field of {mod_label} is already stored as “{fieldKey}”.',
  'errors.custom_fields.choice_o_label_listed_twice': 'The choice “{o_label}” is listed twice.',
  'errors.custom_fields.choose_allowed_file': 'Choose a {allowed} file.',
  'errors.custom_fields.choose_what_kind_field': 'Choose what kind of field it is.',
  'errors.custom_fields.custom_fields_arrived_shape_could_not':
    'The custom fields could not be read. Close the form and try again.',
  'errors.custom_fields.default_value_error': 'The default value does not fit: {error}',
  'errors.custom_fields.every_choice_needs_label': 'Every choice needs a label.',
  'errors.custom_fields.field_cannot_move_another_kind_record':
    'A field cannot move to another kind of record.',
  'errors.custom_fields.field_most_100_choices': 'A field can have at most 100 choices.',
  'errors.custom_fields.file_could_not_read': 'That file could not be read.',
  'errors.custom_fields.file_empty': 'That file is empty.',
  'errors.custom_fields.file_larger_than_limit_choose_smaller':
    'The file is larger than {limit}. Choose a smaller one.',
  'errors.custom_fields.file_most_max_custom_file_kb': 'A file can be at most {MAX_CUSTOM_FILE_KB}.',
  'errors.custom_fields.file_not_computer_stays_machine_added':
    'The file is not on this computer. It stays on the one where it was added.',
  'errors.custom_fields.file_not_really_extension_file': 'That is not really a {extension} file.',
  'errors.custom_fields.files_type_unknown_cannot_accepted':
    'Files of these types cannot be accepted: {unknown}.',
  'errors.custom_fields.give_field_label': 'Give the field a label.',
  'errors.custom_fields.keep_pattern_under_max_pattern_length':
    'Keep the pattern under {MAX_PATTERN_LENGTH} characters.',
  'errors.custom_fields.limits_amounts_minor_units': 'Enter the limits as amounts of money.',
  'errors.custom_fields.limits_must_numbers': 'Limits must be numbers.',
  'errors.custom_fields.limits_must_whole_numbers': 'Limits must be whole numbers.',
  'errors.custom_fields.limits_must_whole_numbers_min_more': 'Limits must be whole numbers of {min} or more.',
  'errors.custom_fields.machine_name_cannot_change_once_records':
    'The internal name cannot change once records have answers.',
  'errors.custom_fields.machine_name_starts_letter_uses_only':
    'The internal name starts with a letter and has only small letters, digits and underscores.',
  'errors.custom_fields.n_answered_row_label_archive_instead':
    '{n, plural, one {# record has} other {# records have}} answered {row_label}. Archive it instead.',
  'errors.custom_fields.n_chosen_first_label_so_cannot':
    '{n, plural, one {# record has} other {# records have}} chosen “{first_label}”, so it cannot be removed.',
  'errors.custom_fields.one_those_fields_not_kind_record':
    'One of those fields is not of this kind of record.',
  'errors.custom_fields.only_somebody_who_manages_mod_label':
    'Only somebody who manages {mod_label} can do this.',
  'errors.custom_fields.pattern_not_valid_regular_expression':
    'The pattern is not a valid regular expression.',
  'errors.custom_fields.record_no_identity_keep_answers_under':
    'Save the record first, then fill in its custom fields.',
  'errors.custom_fields.records_answered_field_so_cannot_become':
    'Records have answered this field, so it cannot become a {label} field.',
  'errors.custom_fields.records_kind_key_cannot_custom_fields':
    'Records of the kind “{key}” cannot have custom fields.',
  'errors.custom_fields.role_cannot_see_field_cannot_change':
    'A role that cannot see a field cannot change it.',
  'errors.custom_fields.shortest_answer_cannot_longer_than':
    'The shortest answer cannot be longer than the longest.',
  'errors.custom_fields.smallest_value_cannot_above_largest':
    'The smallest value cannot be above the largest.',
  'errors.custom_fields.there_already_field_called_clash_label':
    'There is already a field called {clash_label}.',
  'errors.custom_fields.there_already_field_called_samelabel':
    'There is already a field called {sameLabel_label} on {mod_label}{archived, select, yes { (archived)} other {}}.',
  'errors.custom_fields.there_no_custom_field_fieldkey_mod':
    'There is no custom field “{fieldKey}” on {mod_label}.',
  'errors.custom_fields.there_no_role_called_unknown': 'There is no role called {unknown}.',
  'errors.custom_fields.you_do_not_permission_change_custom':
    'You do not have permission to change custom fields.',
  'errors.custom_fields.you_do_not_permission_change_def':
    'You do not have permission to change {def_label}.',
  'errors.custom_fields.you_do_not_permission_see_custom': 'You do not have permission to see custom fields.',
  'errors.custom_fields.you_do_not_permission_see_mod':
    'You do not have permission to see the custom fields of {mod_label}.',
} as const;
