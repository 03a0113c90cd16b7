/** Said by the child process that talks to Windows' printers. It imports only this, so that a drawer opens at once. */
export const errorsWindowsPrinting = {
  'errors.print_problem.windows_refused': 'Windows did not accept the job ({call})',
  'errors.print_problem.windows_no_list': 'Windows did not list its printers',
  'errors.print_problem.windows_no_printer': 'Windows has no printer named {printer}',
  'errors.print_problem.paper_too_narrow': 'The paper of {printer} is too narrow for this printout',
  'errors.print_problem.no_default_printer': 'This computer has no default printer',
  'errors.print_problem.no_drawer': '{printer} is not a receipt printer, so it has no cash drawer.',
} as const;
