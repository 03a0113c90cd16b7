import { PRINT_JOB_TYPE_LABELS, PRINT_JOB_TYPES } from '../../../printing/jobTypes.ts';
import { textsFromWords } from '../fromTables.ts';
import { errorsWindowsPrinting } from './windowsPrinting.ts';

/** Why something was not printed. The print log keeps these in English; `sayAgain` says them in any language. */
export const errorsPrintProblems = {
  'errors.print_problem.could_not_print': 'Could not print: {reason}',
  'errors.print_problem.printing_failed': 'Printing failed',
  'errors.print_problem.not_accepted': 'The printer did not accept the job',
  'errors.print_problem.no_cups': 'Printing is not available here: CUPS is not installed',
  ...errorsWindowsPrinting,
  'errors.print_problem.too_long': 'The printout is too long for a roll',
  'errors.print_problem.empty': 'The printout came out empty',
  'errors.print_problem.no_labels': 'There were no labels to print',
  'errors.print_problem.sent': 'Sent to printer',
  'errors.print_problem.not_for_labels':
    '{printer} is set up as a {kind} printer. To print labels on it, make it a label printer in Settings › Printers.',
  'errors.print_problem.not_for_sheets':
    '{printer} is a network receipt printer; this printout is laid out for {paper}. Choose a sheet printer for it, or print it on the roll.',
  'errors.print_problem.label_rolls_only':
    '{printer} prints rolls of labels; this printout is laid out for {paper}. Choose a sheet printer for it.',
  'errors.print_problem.sheets_over_network':
    'A4 printers can’t be reached over the network directly. Install this one on the computer, then choose it as “Installed on this computer”.',
  'errors.print_problem.a_sheet': 'a sheet',
  'errors.print_problem.only_previews': '{printer} only shows previews, so nothing can be sent to it.',
  'errors.print_problem.no_receipt_printer': 'There is no receipt printer to test. Add one first.',
  'errors.print_problem.system_printer': 'System: {printer}',
  'errors.print_problem.none_assigned': 'No printer assigned',
  'errors.print_problem.printer_gone': 'The printer this job was routed to no longer exists.',
  'errors.print_problem.switched_off': '{printer} is switched off in its printer profile.',
  'errors.print_problem.printer_off': '{printer} is switched off in its printer profile',
  'errors.print_problem.no_route':
    'Nothing is assigned to print {job}. Set a printer in Settings, Print routing.',
  'errors.print_problem.no_printer_for':
    '{jobs} have no printer assigned. Nothing will print until one is added.',
  'errors.print_problem.all_switched_off': 'Every printer assigned to {jobs} is switched off.',
  'errors.print_problem.no_address': '{printer} has no address, so it cannot be reached.',
  'errors.print_problem.no_items': "Nothing in this printout is in {printer}'s categories ({categories}).",
  'errors.print_problem.reachable': '{printer} answered and is ready.',
  'errors.print_problem.refused':
    '{printer} is on the network but refused the connection. Check the port number; most receipt printers listen on 9100.',
  'errors.print_problem.timeout':
    '{printer} did not answer in time. Check the printer is switched on and that nothing between it and the till is blocking port 9100.',
  'errors.print_problem.unconfirmed':
    '{printer} did not say in time that it is done. The paper may have come out all the same: look before you print again.',
  'errors.print_problem.away':
    '{printer} is off or not connected. It prints this by itself once it is back: look before you print again.',
  'errors.print_problem.out_of_paper':
    '{printer} has no paper. It may print this by itself once it has a new roll: look before you print again.',
  'errors.print_problem.unreachable':
    'Nothing answers at {printer}. Check the address, and whether the printer has been given a different one.',
  'errors.print_problem.unreachable_because':
    '{printer} could not be reached ({reason}). Check the address and that the printer is on the same network.',
  'errors.print_problem.invalid_address': `"{printer}" is not a printer address. Use the printer's IP address, for example 192.168.1.50:9100.`,
  'errors.print_problem.not_networked':
    'This printer is not a network printer, so there is no address to test.',
  'errors.print_problem.this_printer': 'this printer',
  ...textsFromWords(PRINT_JOB_TYPES, (type) => [
    [`errors.print_problem.job.${type}`, type.replace('_', ' ')],
    [`errors.print_problem.jobs.${type}`, PRINT_JOB_TYPE_LABELS[type].toLowerCase()],
    // At the start of a sentence.
    [`errors.print_problem.first_jobs.${type}`, PRINT_JOB_TYPE_LABELS[type]],
  ]),
} as const;
