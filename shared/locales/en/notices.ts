/**
 * What the main process tells the staff. It is stored and sent in English, because each reader may have another
 * language: `sayAgain` says it in theirs.
 */
export const notices = {
  'notifications.notice.backup_done': 'Daily backup completed',
  'notifications.notice.backup_failed': 'Daily backup failed',
  'notifications.notice.sample_failed': 'The sample data could not be loaded',
  'notifications.notice.sample_later': 'Your business is set up. You can try again in Settings › Appearance.',
  'notifications.notice.check_backup_folder': 'Check the backup folder in Settings.',
  'notifications.notice.backup_folder_missing': 'The backup folder cannot be used',
  'notifications.notice.backup_kept_here':
    'Today’s backup is on this computer instead. Check the backup folder in Settings.',
  'notifications.notice.backup_spoilt': 'The last backup in it is damaged. Use another USB drive.',
  'notifications.notice.backup_only_here': 'Your backups are only on this computer',
  'notifications.notice.backup_only_here_why':
    'If it breaks or is stolen, they are lost with it. Choose a USB drive in Settings › Backup.',
  'notifications.notice.backup_no_room':
    'The disk is full. Free some space, so that backups can be made again.',
  'notifications.notice.backup_restored': '{name} restored a backup',
  'notifications.notice.backup_restored_lost':
    'Sales made since and now missing: {count}, worth {amount}. The replaced data is kept at {path}',
  'notifications.notice.backup_restored_others': 'Also missing: {list}',
  'notifications.notice.backup_restored_laybys':
    'These lay-bys were begun, paid or ended since: {list}. Compare them with your receipts',
  'notifications.notice.backup_restored_customers':
    'These customers have paid, renewed, collected or changed something since: {list}. Enter it again. Until then they get no reminders of it',
  'notifications.notice.layby_missing': 'Some lay-bys are newer than the backup',
  'notifications.notice.backup_restored_website':
    'The website doesn’t offer what was sold since until you count it here',
  'notifications.notice.numbers_skipped': 'New receipts have higher numbers now',
  'notifications.notice.numbers_skipped_why':
    'Customers may hold receipts that are newer than the backup. Their numbers are not given out again.',
  'notifications.notice.reminders_held':
    'Customers get no automatic payment reminders until {date, date}. Enter by then what they have paid since',
  'notifications.notice.computer_replaced': 'This computer has taken the place of the old one',
  'notifications.notice.enter_passwords_again':
    'Enter the passwords of your e-mail, SMS and WhatsApp accounts again in Settings › Notifications. Until then no messages leave',
  'notifications.notice.add_webhooks_again': 'Remove your webhooks and add them again in Settings › Webhooks',
  'notifications.notice.lost_computer_found':
    'If Zorvaline runs on the old computer again, it sends reminders and changes your website by its old records. Remove it there. If you no longer have that computer, change the passwords of your e-mail and SMS accounts, and delete its API keys in the website',
  'notifications.notice.backup_ends':
    'The last sale in the backup is {number}, of {date, date}. Enter what was sold after it',
  'notifications.notice.backup_comes_back':
    'Your other computers share these records. Once Settings › Synchronization shows no problem, enter only what is still missing',
  'notifications.notice.backup_cash':
    'What you enter as paid in cash counts as in the drawer. Leave it out of the opening float, and record it as “Cash out” if it is somewhere else by now',
  'notifications.notice.backup_recovered': 'A backup was restored because the data would not open',
  'notifications.notice.backup_recovered_lost':
    'How many sales are missing can’t be told. The replaced data is kept at {path}',
  'notifications.notice.online_copy_not_sent': 'Online backup copy not sent',
  'notifications.notice.online_copy_later': 'It will be tried again with the next backup.',
  'notifications.notice.books_need_checking': 'The books need checking',
  'notifications.notice.books_problem':
    'Zorvaline found a problem in its data and will check it again when it next starts. Keep your backups.',

  'notifications.notice.sale_voided': 'Sale {number} voided',
  'notifications.notice.sale_voided_because': '{amount} cancelled: {reason}',
  'notifications.notice.sale_voided_amount': '{amount} cancelled',
  'notifications.notice.booked_twice': '{name} is booked twice on {date, date}: {first}, {second}',
  'notifications.notice.booked_twice_help':
    'They were booked on two computers. Give one of them another time or person.',
  'notifications.notice.charged_twice': '{first} and {second} charge the same order',
  'notifications.notice.charged_twice_help':
    'They were made on two computers. Void one of them where it was made, and give the money back if it was taken twice.',
  'notifications.notice.counted_apart': '{name} may be in stock twice',
  'notifications.notice.counted_apart_help':
    'Check the shelf. A count had found about as many too much, or somebody had added them by hand, before another computer, which hadn’t heard of it, booked the delivery.',
  'notifications.notice.deposit_left': 'Deposit {receipt} of {amount} came too late for {ref}',
  'notifications.notice.deposit_left_help':
    'It was taken on one computer while another handed the work over or cancelled it. Open {ref}, void the deposit and give the money back.',
  'notifications.notice.former_reader': '{name} can no longer sign in, but still gets reports',
  'notifications.notice.former_reader_help':
    'Reports or alerts go to {address}. Take it out of the notification settings, unless somebody else reads it.',
  'notifications.notice.work_untaxed': '“{name}” is sold without tax',
  'notifications.notice.work_untaxed_help':
    'Your usual tax is {tax}. If this work is taxed too, choose it for this product. Customers go on paying the same.',
  'notifications.notice.paid_twice': '{first} and {second} pay for the same thing',
  'notifications.notice.paid_twice_help':
    'They were recorded on two computers with different amounts. Delete one of them, unless both were paid.',
  'notifications.notice.received_apart': 'Goods of {number} were received on two computers',
  'notifications.notice.received_apart_help':
    'Neither had heard of the other. If it was one delivery, open the order and say so under “Goods received”.',
  'notifications.notice.received_twice': 'Goods of {number} were received twice',
  'notifications.notice.received_twice_help':
    'They were booked on two computers. Stock and the supplier’s balance count no more than was ordered. Count the goods.',
  'notifications.notice.returned_twice': 'Goods of {number} were taken back twice',
  'notifications.notice.returned_twice_help':
    'They were returned or voided on two computers. Stock and the customer’s account count that once. Check whether money was paid out twice.',
  'notifications.notice.sent_back_apart': 'Goods of {number} were sent back on two computers',
  'notifications.notice.sent_back_apart_help':
    'Neither had heard of the other. If it was one return, order and receive again what was booked twice.',
  'notifications.notice.sent_back_twice': 'Goods of {number} were sent back twice',
  'notifications.notice.sent_back_twice_help':
    'They were returned to the supplier on two computers. Stock and the supplier’s balance count no more than had arrived. Count the goods.',
  'notifications.notice.entered_twice': '{first} and {second} say the same',
  'notifications.notice.entered_twice_help':
    'They were recorded on two computers that had not heard of each other. If it happened only once, take one of them back.',
  'notifications.notice.recorded_twice': 'The payment “{reference}” of {amount} was recorded twice',
  'notifications.notice.recorded_twice_help':
    'It was entered on two computers and counts once. If the money came twice, record the second payment again.',
  'notifications.notice.supplier_paid_twice': '{name} was paid {amount} on two computers',
  'notifications.notice.supplier_paid_twice_help':
    'Check whether the money left twice. If it did not, record one of the payments as a refund.',
  'notifications.notice.customer_paid_apart': 'A payment of {amount} by {name} was recorded on two computers',
  'notifications.notice.customer_paid_apart_help':
    'Check whether the money came twice. If it did not, void one of the payments.',
  'notifications.notice.card_overspent': 'Gift card {number} was overspent by {amount}',
  'notifications.notice.card_overspent_help':
    'Tills that had not heard of each other took it. If you know the customer, ask for the rest and top up the card.',
  'notifications.notice.wages_paid_twice': '{first} and {second} pay the same days',
  'notifications.notice.wages_paid_twice_help':
    'They were paid on two computers. Withdraw the one that was never paid out, or record a deduction for whoever got money twice.',
  'notifications.notice.barcode_shared': '{first} and {second} have the same barcode',
  'notifications.notice.barcode_shared_help':
    'They were added on two computers, and each till may sell another one of them. If they are the same goods, set the stock of one to 0, add as much to the other, and then delete the first.',

  'notifications.notice.sale': 'Sale {number}',
  'notifications.notice.sale_amount': 'Completed for {amount}',
  'notifications.notice.refund': 'Refund {number}',
  'notifications.notice.refund_because': '{amount} returned: {reason}',
  'notifications.notice.refund_amount': '{amount} returned',
  'notifications.notice.large_discount': 'Large discount on {number}',
  'notifications.notice.large_discount_amount': '{discount} off a subtotal of {subtotal}',
  'notifications.notice.online_order': 'New online order #{number}',
  'notifications.notice.online_order_check': 'Check online order #{number}',
  'notifications.notice.online_order_stopped': 'An online order could not be taken in',
  'notifications.notice.online_store_check': 'Check products of the online store',
  'notifications.notice.online_store_no_cost': 'New products from the website have no cost price',
  'notifications.notice.online_store_enter_cost':
    'Enter what you pay for them before they are sold, or their sales count as pure profit. For many at once, export your products, fill in the column “cost_price”, and import that file.',
  'notifications.notice.online_cash_on_delivery': 'Who takes the cash on delivery?',
  'notifications.notice.online_cash_on_delivery_help':
    'It is recorded as money in the bank. If you take it yourselves, say so in the settings of the online store.',
  'notifications.notice.online_store_stopped': 'The online store could not be kept in step',
  'notifications.notice.online_order_items': 'Items from the website: {count}',

  'notifications.notice.shift_opened': 'Shift opened by {name}',
  'notifications.notice.shift_float': 'Opening float {amount}',
  'notifications.notice.drawer_short': 'Drawer short at close',
  'notifications.notice.drawer_over': 'Drawer over at close',
  'notifications.notice.drawer_difference': '{name} closed with a difference of {amount}',
  'notifications.notice.shift_balanced': 'Shift #{number} closed and the drawer balanced',
  'notifications.notice.shift_over': 'Shift #{number} closed over',
  'notifications.notice.shift_short': 'Shift #{number} closed short',
  'notifications.notice.shift_figures':
    'Cashier: {cashier}\nSales: {sales}\nExpected: {expected}\nCounted: {counted}\nDifference: {difference}',
  'notifications.notice.unknown': 'Unknown',
  'notifications.notice.a_cashier': 'a cashier',
  'notifications.notice.cashier_first': 'A cashier',
  'notifications.notice.a_customer': 'a customer',
  'notifications.notice.a_supplier': 'a supplier',
  'notifications.notice.customer': 'Customer',

  'notifications.notice.low_stock': 'Low stock: {name}',
  'notifications.notice.low_stock_left': 'Only {left} left (reorder level {level})',
  'notifications.notice.branch_sold_out': 'Out of stock at {branch}: {name}',
  'notifications.notice.other_branches_have': '{left} left in the whole business',
  'notifications.notice.many_low': '{count, plural, one {# product is} other {# products are}} low on stock',
  'notifications.notice.many_low_among': 'Among them {names}',
  'notifications.notice.count_completed': 'Stock count {number} completed',
  'notifications.notice.count_result':
    '{lines, plural, one {# line} other {# lines}} counted, {products, plural, one {# product} other {# products}} adjusted.',
  'notifications.notice.count_stopped': 'Stock count {number} stopped',
  'notifications.notice.count_run_again':
    '{problem} Nothing already adjusted was undone — put it right and run it again.',
  'notifications.notice.issue_asked_from': 'Stock asked for from {place}',
  'notifications.notice.issue_on_its_way': '{number} is on its way to {place}',
  'notifications.notice.issue_sign': 'Sign for it when it arrives',
  'notifications.notice.issue_short': '{number} arrived short',
  'notifications.notice.issue_short_line': '{name}: {received} of {issued}',

  'notifications.notice.waiting_for_level': '{number} is waiting for {level} approval',
  'notifications.notice.waiting_for_approval': '{number} is waiting for approval',
  'notifications.notice.level_of': 'Level {level} of {total}',
  'notifications.notice.approved': '{number} was approved',
  'notifications.notice.turned_down_at': '{number} was turned down at {level}',
  'notifications.notice.turned_down': '{number} was turned down',
  'notifications.notice.approval': 'approval',

  'notifications.notice.cheque_can_be_banked': 'Cheque {cheque} from {name} can be banked',
  'notifications.notice.cheque_due': 'Cheque {cheque} to {name} is due to be presented',
  'notifications.notice.cheque_amount_due': '{amount}, due {due, date}',
  'notifications.notice.cheque_bounced': 'Cheque {cheque} bounced',
  'notifications.notice.machine_down': '{name} is down',
  'notifications.notice.support_request': 'Support request {number}',
  'notifications.notice.not_sent': 'Could not send {record} to the server',
  'notifications.notice.not_sent_help': 'Every retry failed. Open Settings, Synchronization to try again.',

  'notifications.notice.job_ready': 'Job {number} is ready for collection',
  'notifications.notice.laundry_to_deliver': 'Ticket {number} is ready to deliver',
  'notifications.notice.laundry_ready': 'Ticket {number} is ready for collection',
  'notifications.notice.laundry_status': 'Ticket {number} — {status}',
  'notifications.notice.order_ready_for': '{number} is ready for {name}',
  'notifications.notice.balance_to_collect': 'Balance to collect: {amount}',
  'notifications.notice.paid_in_full': 'Paid in full',

  'notifications.notice.kitchen_ticket': '{station}: new ticket {number}',
  'notifications.notice.kitchen': 'Kitchen',
  'notifications.notice.takeaway': 'Takeaway',
  'notifications.notice.items': '{count, plural, one {# item} other {# items}}',
  'notifications.notice.guests': '{count, plural, one {# guest} other {# guests}}',
  'notifications.notice.order_ahead': 'New order-ahead from {name}',
  'notifications.notice.table_order': 'New order from {table}',
  'notifications.notice.a_qr_code': 'a QR code',
  'notifications.notice.off_menu': 'Items no longer on the menu: {count}',
  'notifications.notice.qr_order_at': 'QR order at {table}',
  'notifications.notice.new_order_at': 'New order at {table}',
  'notifications.notice.items_added_at': '{count, plural, one {# item} other {# items}} added at {table}',
  'notifications.notice.being_prepared': 'Being prepared: {table}',
  'notifications.notice.about_minutes': 'about {minutes} min',
  'notifications.notice.ready_to_serve': 'Ready to serve: {table}',
  'notifications.notice.called_again':
    '{call, selectordinal, one {#st} two {#nd} few {#rd} other {#th}} call: ready to serve at {table}',
  'notifications.notice.asks_for_you': '{table} is asking for you',
  'notifications.notice.look_after': 'You now look after {tables}',
  'notifications.notice.more_tables': '{count} more tables',
  'notifications.notice.tables_handed_over': 'Tables handed over to you',
  'notifications.notice.covering_tables': 'Covering {count} tables',
  'notifications.notice.not_picked_up': "Nobody has picked up {table}'s food",
  'notifications.notice.unanswered':
    'ready {minutes} min, {calls, plural, one {# nudge} other {# nudges}} unanswered',
} as const;
