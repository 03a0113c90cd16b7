import { errorsBackupCheck } from './backupCheck.ts';

/** How something went that a person reads later. It is kept in English; `sayAgain` says it in any language. */
export const errorsStored = {
  ...errorsBackupCheck,
  'errors.stored.offline': 'Could not reach the server. Check your internet connection.',
  'errors.stored.timeout': 'The server did not respond in time',
  'errors.stored.server_returned': 'Server returned {status_code}',
  'errors.stored.server_answered': 'The server answered {status_code}',
  'errors.stored.other_end_answered': 'The other end answered {status_code}',
  'errors.stored.signing_secret_unreadable':
    'Its signing secret cannot be read on this computer. Remove the webhook and add it again.',
  'errors.stored.server_not_reached': 'The server could not be reached.',
  'errors.stored.no_connection_to': 'No connection to {server}: {problem}',
  'errors.stored.no_such_server': 'There is no server of this name.',
  'errors.stored.no_connections_taken': 'It takes no connections at this port.',
  'errors.stored.answered_in': 'Answered in {duration} ms.',
  'errors.stored.email_off': 'Email is not switched on. Set the mail server up in Settings, Notifications.',
  'errors.stored.sms_off': 'SMS is not switched on. Set the gateway up in Settings, Notifications.',
  'errors.stored.whatsapp_off':
    'WhatsApp is not switched on. Set the endpoint up in Settings, Notifications.',
  'errors.stored.push_needs_cloud': 'Push needs a connection to the Zorvaline cloud service.',
  'errors.stored.mail_addresses_needed': 'The mail server address and the from address are both needed.',
  'errors.stored.no_secret': 'No password or token has been saved for this channel yet.',
  'errors.stored.secret_not_kept':
    'This device cannot store the password safely, so notifications cannot be sent from it.',
  'errors.stored.secret_not_read':
    'The saved password or token cannot be read on this computer. Enter it again in Settings, Notifications.',
  'errors.stored.draft_deleted': '{name} has been deleted since this was drafted.',
  'errors.stored.draft_switched_off': '{name} has been switched off since this was drafted.',
  'errors.stored.draft_over': 'The last day of this promotion has passed.',
  'errors.stored.draft_repriced': 'The price of {name} has changed since this was drafted.',
  'errors.stored.draft_recoded': 'The code or name of {name} has changed since this was drafted.',
  'errors.stored.draft_ordered': '{name} has been ordered since this was drafted.',
  'errors.stored.draft_reminded': '{name} has been reminded since this was drafted.',
  'errors.stored.draft_not_needed': '{name} no longer needs ordering.',
  'errors.stored.draft_moved':
    'The stock of {name} has moved since this was drafted ({before} then, {now} now).',
  'errors.stored.draft_settled': 'The customer no longer owes anything.',
  'errors.stored.waiting_for_connection': 'Waiting for a connection',
  'errors.stored.interrupted':
    'Interrupted while sending. Not retried automatically in case it was already delivered.',
  'errors.stored.sending_limit': 'The sending limit is reached',
  'errors.stored.mail_not_encrypted':
    'The mail server offers no encryption, so the password was not sent. Try port 465 or 587, or ask your email provider.',
  'errors.stored.mail_refused': 'The mail server refused the message: {problem}',
  'errors.stored.mail_hung_up': 'The mail server hung up',
  'errors.stored.mail_timeout': 'The mail server did not answer in time',
  'errors.stored.not_a_mail_server': 'The server does not answer like a mail server.',
  'errors.stored.push_not_delivered': 'The push service could not deliver it.',
  'errors.stored.push_device_gone': 'The push service no longer knows this device.',
  'errors.stored.test_sent': 'Test message sent to {recipient}.',
  'errors.stored.test_not_sent':
    'The test message could not be sent. Check the transport settings for this channel.',
  'errors.stored.online_copies_not_listed': 'The online copies could not be listed.',
  'errors.stored.online_copy_not_sent': 'The copy could not be sent.',
  'errors.stored.sync_unreadable': 'The server’s answer could not be read. Check the server address.',
  'errors.stored.sync_rejected': 'Rejected by server',
  'errors.stored.sync_waits_for_record': 'Waiting for a related record to arrive',
  'errors.stored.sync_conflict': 'Conflicting change on the server',
  'errors.stored.code_no_number': 'There is no receipt number to encode',
  'errors.stored.code_nothing_typed': 'Type what the code should carry, or choose the receipt number',
  'errors.stored.code_too_much': 'That is too much for a QR code a phone can read',
  'errors.stored.code_cannot_carry': '{kind} cannot carry "{character}"',
  'errors.stored.code_try_qr': '{problem}. A QR code can carry it.',
  'errors.stored.code_too_long':
    'That is too long for a barcode on {paper} paper. Encode less, or use a QR code.',
  'errors.stored.import_no_product': 'No product matches this code or name',
  'errors.stored.import_no_name': 'No code or name given',
  'errors.stored.import_no_variant': 'This product comes in variants. Give the code of the one that you want',
  'errors.stored.import_no_cost': 'The cost could not be read',
  'errors.stored.import_no_quantity': 'Quantity must be more than zero',
  'errors.stored.not_saved_here': 'That file was not saved from here.',
  'errors.stored.saved_file_gone': 'That file is no longer where it was saved.',
  'errors.stored.no_program': 'No program on this computer opens this.',
  'errors.stored.store_connected_over': 'Connected over {tls}. {products} products on the website.',
  'errors.stored.store_connected': 'Connected. {products} products on the website.',
  'errors.stored.store_other_currency':
    'Connected, but the website counts in {currency} and the till in {own}. Orders cannot be imported until they match.',
  'errors.stored.store_synced': 'Incremental sync complete',
  'errors.stored.store_synced_fully': 'Full sync complete',
  'errors.stored.store_order_imported': 'Order #{number} imported as sale {receipt}',
  'errors.stored.store_product_updated': 'Updated "{name}" on the website',
  'errors.stored.store_product_created': 'Created "{name}" on the website',
  'errors.stored.store_no_answer': 'The website gave no answer for it',
  'errors.stored.store_slow': 'The website took too long to answer',
  'errors.stored.store_not_reached': 'Could not reach the website: {problem}',
  'errors.stored.store_order_unknown_goods':
    'Order #{number}: "{name}" is not on the till, so no stock was taken for it',
  'errors.stored.store_order_serial':
    'Order #{number}: "{name}" is sold by serial number; choose the unit that was sent from its product page',
  'errors.stored.store_order_credit_used':
    'Order #{number}: {credit} of it is paid with credit on the customer’s account. Collect only {rest}',
  'errors.stored.store_order_not_enough':
    'Order #{number}: there is not enough "{name}" left. Get more in, or tell the customer',
  'errors.stored.store_order_no_variant':
    'Order #{number}: "{name}" was ordered without a variant. Once it is sent, count its variants, and enter 0 for the line without one',
  'errors.stored.store_order_prescription':
    'Order #{number}: "{name}" is sold on prescription only; check the prescription before it is sent',
  'errors.stored.store_order_half_returned':
    'Order #{number} was {status} on the website, but only a part of it was returned here. Record the return of the rest against sale {receipt}.',
  'errors.stored.store_order_paid_here':
    'Order #{number} was {status} on the website, but money for it was taken here. Record the return against sale {receipt}.',
  'errors.stored.store_order_unpaid':
    'Order #{number} was paid, but {amount} of it is still open here. Record that payment against sale {receipt}, unless you have recorded it already.',
  'errors.stored.store_order_rung_up':
    'Order #{number} was left out: it was collected and paid in the shop before the website was connected. If it is not among your sales, ring it up at the till.',
  'errors.stored.store_order_trashed':
    'Order #{number} is in the website’s trash, though it was paid or sent. If nothing comes of it, record its return against sale {receipt}.',
  'errors.stored.store_order_restored':
    'Order #{number} stands on the website, but its sale {receipt} was voided. If the goods are sent, sell them again here.',
  'errors.stored.store_order_restored_returned':
    'Order #{number} stands on the website, but its sale {receipt} was returned. If the goods are sent, sell them again here.',
  'errors.stored.store_order_part_refunded':
    '{amount} of order #{number} was paid back on the website. Record it against sale {receipt}: the goods that came back, or only the money.',
  'errors.stored.store_order_paid_back': 'Paid back on the website',
  'errors.stored.store_order_goods_returned':
    '{amount} of order #{number} was paid back on the website for {names}. Return {return_no} puts that back in stock; if it doesn’t come back, correct the stock.',
  'errors.stored.store_order_goods_returned_free':
    '{names} of order #{number} was returned on the website, and no money was paid back. Return {return_no} puts that back in stock; if it doesn’t come back, correct the stock.',
  'errors.stored.store_order_counted':
    'A count had found more "{name}" on the shelf than expected. If the goods of order #{number} were among them, they are in stock twice now: correct the stock.',
  'errors.stored.store_order_rest_kept':
    'Order #{number} was refunded on the website, but {amount} of it, such as for the delivery, was not paid back here. If the customer got that too, record it against sale {receipt}.',
  'errors.stored.store_order_sent_twice':
    'The website has sent the money for all of order #{number}, but sale {receipt} had already paid {amount} of it back here. The customer has that twice and owes it to you.',
  'errors.stored.store_order_refund_recorded':
    '{amount} of order #{number} was paid back on the website and is recorded as return {return_no}',
  'errors.stored.store_order_edited':
    'Order #{number} was changed on the website and now comes to {total}. Its sale {receipt} stays at {before}; record the difference here.',
  'errors.stored.store_order_exchanged':
    'Order #{number} has other goods on the website now. Its sale {receipt} stays as it was; exchange them here too, or the stock will be wrong.',
  'errors.stored.store_order_changed': 'Order #{number} was changed on the website',
  'errors.stored.store_order_booked_anew':
    'Order #{number} was changed on the website. Sale {receipt} has it as it is now, in place of {before}, and the stock follows.',
  'errors.stored.store_order_rest_owed':
    '{amount} of it is still to be paid. Record the payment there once you have it.',
  'errors.stored.store_order_overpaid':
    '{amount} more was paid for it than it costs now. Once the customer has that back, record it there as a return of “To be paid back”.',
  'errors.stored.store_order_repack':
    'Pick list {list} has what is to be packed now. Check the parcel before it leaves.',
  'errors.stored.store_order_undone': 'Order #{number} was {status} on the website',
  'errors.stored.store_order_voided':
    'Order #{number} was {status} on the website, so its sale was voided and the stock put back',
  'errors.stored.store_order_was_sent':
    'It had been sent before. If it doesn’t come back, correct the stock.',
  'errors.stored.store_order_twice':
    'Order #{number} was booked on two computers; its second sale {receipt} was voided and the stock put back',
  'errors.stored.store_order_twice_returned':
    'Order #{number} was booked on two computers, and both took goods back. Record the return of the rest against sale {receipt}.',
  'errors.stored.store_restored':
    'The website was restored from a backup. Its products get the prices and stock that they have here',
  'errors.stored.store_record_unreadable':
    "The website can't read one of its own records ({list}, after ID {before}), so it is left out. Open and save it there, or ask the website's host",
  'errors.stored.store_category_refused':
    'The website refused the category "{name}"; its products go without it',
  'errors.stored.store_product_missing':
    '"{name}" is no longer on the website; it will be offered again at the next full sync',
  'errors.stored.store_product_deleted':
    '"{name}" was deleted on the website and stays so. To sell it there again, add it there',
  'errors.stored.store_product_simple':
    '"{name}" has variations here but is a simple product on the website; its variations were not sent',
  'errors.stored.store_variations_unlike':
    '"{name}" comes in {here} here and in {there} on the website. Give what is the same the same name on both sides, and add what is missing here: until then, the stock of its variants does not travel',
  'errors.stored.store_sizes_unclear':
    '"{name}" comes in sizes on the website, and several products here have that name. Name each of them after its size, such as "{example}": until then, neither side gets them from the other, and their stock does not travel',
  'errors.stored.store_variation_unclear':
    '"{name}": the variant "{variant}" was not sent, because the website sells it by {attributes}. Give it a name such as "{example}"',
  'errors.stored.store_product_counted_by_size':
    '"{name}" was counted here as a whole ({quantity}). Its variants open with the website’s counts; check them.',
  'errors.stored.store_product_counted_whole':
    'The website counts "{name}" as a whole. Its stock is not tracked here until you switch that on and count each variant.',
  'errors.stored.store_variation_deleted':
    'The variant "{variant}" of "{name}" was deleted on the website and stays so. To sell it there again, add it there',
  'errors.stored.store_description_kept':
    'The website’s description of "{name}" has formatting or pictures, so the text typed here did not replace it. Change it on the website',
  'errors.stored.store_product_taxed_apart':
    '"{name}" is taxed {here}% here and {there}% on the website. Correct the side that is wrong',
  'errors.stored.store_product_packs':
    '"{name}" is kept by weight or volume here and sold in packs on the website. Orders take what is in the packs off the stock here; how many packs there are is counted on the website.',
  'errors.stored.store_product_taken': 'Created "{name}" from the website',
  'errors.stored.store_product_unpriced':
    'Created "{name}" from the website, not for sale until it has a price',
  'errors.stored.store_product_conflict':
    '"{name}" was changed on both sides ({fields}); waiting for a decision',
  'errors.stored.store_built_anew':
    'The website was built anew since it was last connected; its products are paired afresh',
} as const;
