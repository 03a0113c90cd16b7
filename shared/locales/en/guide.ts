/** The guide's topics. A name in “quotes” is a text of the screens; a test holds each to the catalogue. */
export const guide = {
  'help.topic.taking_sale.title': 'Taking a sale',
  'help.topic.taking_sale.tags': 'sell checkout pay payment cash card scan barcode receipt change cart',
  'help.topic.taking_sale.step.1': 'Open “Till”. If no shift is open, open one first with F7.',
  'help.topic.taking_sale.step.2': 'Scan each item, tap its tile, or press F1 and type its name.',
  'help.topic.taking_sale.step.3':
    'Tap a line in the cart to change it. F2 adds a customer. F6 takes a discount off the whole sale, if your role allows it.',
  'help.topic.taking_sale.step.4':
    'Press F8 to pay and choose how the customer pays; for cash, enter what you are given. Press F8 again, and then “Confirm”. For exact cash, F9 takes you straight to “Confirm”.',
  'help.topic.taking_sale.step.5':
    'Hand over the change shown. “Print receipt” prints it, and you are ready for the next customer.',
  'help.topic.holding_sale.title': 'Holding a sale and coming back to it',
  'help.topic.holding_sale.tags': 'hold park suspend resume later waiting',
  'help.topic.holding_sale.step.1':
    'With the goods in the cart, press F4 or “Hold”. The cart is free for the next customer.',
  'help.topic.holding_sale.step.2': 'Press F3 or “Held” to see the sales that are waiting.',
  'help.topic.holding_sale.step.3': 'Press “Resume” to put one back into the cart.',
  'help.topic.refunds.title': 'Refunds, voids and giving something away',
  'help.topic.refunds.tags': 'refund return void cancel money back mistake free complimentary',
  'help.topic.refunds.step.1':
    'To take goods back, press F1 at the till, type the receipt’s number and press Enter, or open the sale under “Recent” there or under “Sales”. Press “Return items”, and enter how many come back and why.',
  'help.topic.refunds.step.2':
    'To cancel a sale that was a mistake, open it and press “Void”. Refunds and voids both ask for a supervisor’s PIN, which is set in Settings › Supervisors.',
  'help.topic.refunds.step.3':
    'To give something away, tap its line at the till, press “Discount”, choose “Give away” and say why.',
  'help.topic.refunds.step.4':
    'To undo a return that was entered wrongly, ring the same goods up again, paid the way they were paid back.',
  'help.topic.drawer.title': 'Opening and closing the drawer',
  'help.topic.drawer.tags': 'shift register float cash count close open over short',
  'help.topic.drawer.step.1':
    'At the till press F7, then “Open a shift”. Enter the “Opening float” and press “Open shift”.',
  'help.topic.drawer.step.2':
    'Record money that goes into or out of the drawer without a sale with “Cash in” and “Cash out”, under “Shift”. If you spent it, enter that under “Expenses” too, and choose this cash in “Paid out of”.',
  'help.topic.drawer.step.3':
    'At the end, press “Close shift”, count the drawer and enter the “Counted cash”. You see at once whether it is over or short.',
  'help.topic.drawer.step.4': 'Earlier shifts and their reports are in “Cash & Shifts”, under “Sales”.',
  'help.topic.drawer.step.5':
    'Money that was missing from a count may turn up later, such as with a delivery rider. Open that shift there, press “Correct count” and enter the count with that money. Then put it into the drawer with “Cash in”.',
  'help.topic.adding_stock.title': 'Adding and pricing stock',
  'help.topic.adding_stock.tags': 'product item price cost barcode new import spreadsheet quantity adjust',
  'help.topic.adding_stock.step.1': 'Open “Products” and press the button with the plus sign.',
  'help.topic.adding_stock.step.2':
    'Enter its name, “Cost price” and “Selling price”, and scan its code into “Barcode”.',
  'help.topic.adding_stock.step.3':
    'Enter the “Opening stock”. If you are asked “Where does it come from?”, say whether it is new. Add a “Reorder level” to be told when it runs low, and save.',
  'help.topic.adding_stock.step.4':
    'For many products at once, save your spreadsheet as CSV and press “Import”. To correct a quantity later, press “Adjust” under “Inventory”.',
  'help.topic.counting.title': 'Counting the shelf',
  'help.topic.counting.tags': 'count stocktake inventory shelf missing difference',
  'help.topic.counting.step.1': 'Open “Stock Count”, under “Inventory”, and press “Start a count”.',
  'help.topic.counting.step.2':
    'Choose a “Full count” or a “Cycle count” and press “Start”. To count only some products, select them under “Products” and press “Count”.',
  'help.topic.counting.step.3':
    'Choose “At the shelves, now” or “From a list on paper”, and type what you counted beside each product. “Save progress” keeps it for later.',
  'help.topic.counting.step.4': 'Press “Apply now” to set the stock to what you counted.',
  'help.topic.buying.title': 'Buying more stock',
  'help.topic.buying.tags': 'purchase order supplier reorder receive delivery goods',
  'help.topic.buying.step.1':
    'Under “Purchases”, press “New purchase order”, or let “Suggest a reorder” work it out from your sales.',
  'help.topic.buying.step.2':
    'Open the order, press “Approve”, and “Mark as ordered” once the supplier has it.',
  'help.topic.buying.step.3':
    'When the goods arrive, press “Receive goods” and enter what came. The stock and what you owe the supplier go up.',
  'help.topic.reading_day.title': 'Reading the day',
  'help.topic.reading_day.tags': 'dashboard report takings profit summary end of day export',
  'help.topic.reading_day.step.1':
    'The “Dashboard” shows the takings, the best sellers and what needs attention. Choose the period at its top.',
  'help.topic.reading_day.step.2':
    '“Reports” has the detail. Choose a report and its days; “Export CSV” saves it for a spreadsheet.',
  'help.topic.reading_day.step.3':
    'To be sent a summary every evening, press “New schedule” in Settings › Notifications. Email or WhatsApp must be set up there first.',
  'help.topic.offline.title': 'Working offline, and catching up',
  'help.topic.offline.tags': 'internet connection network sync synchronize cloud',
  'help.topic.offline.step.1':
    'Keep selling: the records are on this computer. Only a linked till needs its main till to be on.',
  'help.topic.offline.step.2':
    'Messages and changes for other computers wait, and leave by themselves when the connection is back.',
  'help.topic.offline.step.3':
    'Settings › Synchronization shows the changes that still wait, and “Sync now” sends them at once. Waiting messages are in Settings › Notifications.',
  'help.topic.permissions.title': 'Who can do what',
  'help.topic.permissions.tags': 'user staff role permission right pin password supervisor',
  'help.topic.permissions.step.1':
    'Open “Users & Roles”, under “Settings”, press “Add a person” and give them a role, a password and a PIN.',
  'help.topic.permissions.step.2':
    'Press “Roles” to see what each role may do, and there “New role” to make one of your own.',
  'help.topic.permissions.step.3':
    'At the till a supervisor’s PIN allows what somebody may not do alone, such as a refund or a discount on a line. The “Audit log”, also under “Settings”, shows who did what.',
  'help.topic.own.title': 'Making it your own',
  'help.topic.own.tags': 'logo colour color theme dark language wording receipt module feature',
  'help.topic.own.step.1':
    'Put in your logo and colours in Settings › Branding, and choose light or dark in Settings › Appearance.',
  'help.topic.own.step.2':
    'Design your receipt in Settings › Receipts, and change any word on the screens in Settings › Translations.',
  'help.topic.own.step.3':
    'Switch features on and off in Settings › Modules. Before you start trading, clear the sample data in Settings › Go live: reset data.',
  'help.topic.restaurant.title': 'Tables, orders and the kitchen',
  'help.topic.restaurant.tags': 'table order waiter kitchen bill split guest floor',
  'help.topic.restaurant.step.1': 'Under “Tables”, tap a free table and say how many guests there are.',
  'help.topic.restaurant.step.2':
    'Tap the dishes and send them to the kitchen. Print each ticket that shows, or close it if the kitchen has a display; “Move”, “Merge” and “Split” are on the order.',
  'help.topic.restaurant.step.3':
    'When the guests want to pay, press the button with the bill’s amount and then “Charge at till”.',
  'help.topic.restaurant.step.4':
    'At the counter, ring up the dishes, press “Tables” and then “Takeaway”, and send them to the kitchen. What is paid at the till right away does not reach the kitchen.',
  'help.topic.kds.title': 'The kitchen display',
  'help.topic.kds.tags': 'kitchen screen ticket station cook ready served',
  'help.topic.kds.step.1':
    'Open “Kitchen”, or press “Kitchen display” under “Tables” for a window of its own. Choose your station at the top.',
  'help.topic.kds.step.2':
    'Press “Accept” when you start a ticket, “Ready” when it can be picked up, and “Served” when it has gone.',
  'help.topic.laundry.title': 'Laundry tickets',
  'help.topic.laundry.tags': 'laundry wash dry cleaning garment ticket pickup collect',
  'help.topic.laundry.step.1':
    'Under “Tickets”, press “New ticket”, choose the customer and add each garment with its service.',
  'help.topic.laundry.step.2': 'Open the ticket to move it from stage to stage until it is “Ready”.',
  'help.topic.laundry.step.3':
    'When the customer collects it, charge it at the till from the ticket, or with F5 at the till. To be paid something earlier, fill in the ticket’s “Deposit to ask for”.',
  'help.topic.repair.title': 'Repair jobs',
  'help.topic.repair.tags': 'repair job device phone fault technician part labour',
  'help.topic.repair.step.1':
    'Under “Jobs”, press “New job” and enter the customer, the item and the “Reported fault”.',
  'help.topic.repair.step.2':
    'Open the job to change its stage. “Add part” takes a part from stock, and “Edit” holds the diagnosis and the labour.',
  'help.topic.repair.step.3': 'When it is ready, charge it at the till from the job, or with F5 at the till.',
  'help.topic.pharmacy.title': 'Dispensing and expiry',
  'help.topic.pharmacy.tags': 'pharmacy prescription medicine batch expiry dispense register',
  'help.topic.pharmacy.step.1':
    'Open “Dispensing”, under “Inventory”, and add the medicines. The batch that expires first is taken first.',
  'help.topic.pharmacy.step.2':
    'For a restricted medicine, enter the prescriber and the prescription number. Then charge it at the till.',
  'help.topic.pharmacy.step.3':
    '“Expiry” lists the batches that are about to expire, and “Register” what was dispensed. Switch off “Restricted only” there to see all of it.',
  'help.topic.warehouse.title': 'Picking, packing and dispatch',
  'help.topic.warehouse.tags': 'warehouse bin pick pack dispatch put away',
  'help.topic.warehouse.step.1':
    'Open “Warehouse”, under “Inventory”. Add your shelves under “Bins”, then press “Put away” beside goods that have arrived.',
  'help.topic.warehouse.step.2':
    'Under “Picking”, press “New pick list” and add the goods. If they are sold already, enter the receipt’s number as the “Reference”, or they leave the stock twice. Pick each line from its bin, then pack and dispatch it.',
  'help.topic.deliveries.title': 'Deliveries',
  'help.topic.deliveries.tags': 'delivery rider address send dispatch',
  'help.topic.deliveries.step.1':
    'Add the customer to the sale with F2. When it is complete, press “Send out for delivery”, enter the address and press “Send out”.',
  'help.topic.deliveries.step.2':
    'Under “Deliveries”, name the rider and press “Send out”. Press “Delivered” when it has arrived.',
  'help.topic.appointments.title': 'Appointments',
  'help.topic.appointments.tags': 'appointment booking diary calendar service client',
  'help.topic.appointments.step.1':
    'Under “Appointments”, choose the day and press “Book”. Enter the customer, the service and the time.',
  'help.topic.appointments.step.2':
    'Press “Arrived” when the customer comes and “Done” when you have finished, and then “Charge at till”.',
  'help.topic.layby.title': 'Lay-by',
  'help.topic.layby.tags': 'layby layaway instalment deposit reserve pay later',
  'help.topic.layby.step.1':
    'Ring up the goods and add the customer with F2. Then press F3, choose “Start a lay-by” and take the deposit.',
  'help.topic.layby.step.2':
    'Find it again under “Held”: “Pay” takes another payment, and “Collect” puts the goods back into the cart, where F8 takes the rest. It is collected where it was started.',
  'help.topic.serials.title': 'Serial numbers and IMEIs',
  'help.topic.serials.tags': 'serial imei warranty unit device',
  'help.topic.serials.step.1':
    'Edit the product, switch on “Each piece has a serial number” and save. Scan the numbers when you receive goods, or edit the product again and add them under “Serial numbers”.',
  'help.topic.serials.step.2':
    'The till asks which unit you hand over. Ctrl K finds a serial number again later.',
  'help.topic.backups.title': 'Keeping it safe',
  'help.topic.backups.tags': 'backup restore copy usb cloud recovery lost',
  'help.topic.backups.step.1':
    'In Settings › Backup, switch on “Back up every day” and choose a folder, best on another disk.',
  'help.topic.backups.step.2':
    '“Back up now” makes a copy at once. With a cloud account, “Also keep a copy online” guards against theft and fire.',
  'help.topic.backups.step.3':
    'To go back to a copy, press “Restore” beside it. What was entered after that copy is no longer in the program.',
  'help.topic.till_trade_work.title': 'Charging tickets, jobs and orders at the till',
  'help.topic.till_trade_work.tags': 'work ticket job order charge balance collect bill',
  'help.topic.till_trade_work.step.1': 'At the till, press F5 or “Open work”.',
  'help.topic.till_trade_work.step.2':
    'Find the ticket, job or order by its number, or by the customer’s name or phone.',
  'help.topic.till_trade_work.step.3': 'Choose it. If you are asked “What is paid now”, choose “Balance”.',
  'help.topic.till_trade_work.step.4':
    'Its lines go into the cart, less any deposit that was paid. You can add other goods.',
  'help.topic.till_trade_work.step.5': 'Press F8 and take the payment as for any sale.',
  'help.topic.till_trade_work.step.6':
    'The work is marked as paid, and a ticket or job as collected. If the sale is voided, it is open again.',
  'help.topic.till_deposits.title': 'Taking a deposit at the till',
  'help.topic.till_deposits.tags': 'deposit advance part payment down payment',
  'help.topic.till_deposits.step.1':
    'With an empty cart, press F5 and choose the ticket, job or order. A repair job that is not ready is listed only if it has a “Deposit to ask for”.',
  'help.topic.till_deposits.step.2':
    'If you are asked “What is paid now”, choose “Deposit”. Then enter the amount and press “Add to sale”.',
  'help.topic.till_deposits.step.3':
    'Press F8 and choose how it is paid; for cash, enter what you are given. Press “Take deposit”, then “Confirm”. A deposit cannot be paid together with other goods.',
  'help.topic.till_deposits.step.4': 'The customer gets a deposit receipt.',
  'help.topic.till_deposits.step.5': 'When the work is charged, the deposit comes off the bill.',
  'help.topic.working_hours.title': 'Changing working hours',
  'help.topic.working_hours.tags': 'working hours overtime late shift payroll wages',
  'help.topic.working_hours.step.1': 'In “People”, open “Setup” and enter the new hours.',
  'help.topic.working_hours.step.2':
    'If you see “These hours apply from”, choose their first day. To correct a mistake, choose the first day that was wrong.',
  'help.topic.working_hours.step.3':
    'If the payroll for those days has been prepared but not paid, open it, press “Discard” and prepare it again.',
} as const;
