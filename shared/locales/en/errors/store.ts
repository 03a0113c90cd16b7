/**
 * Lists the English refusals met while connecting a WooCommerce store, settling its conflicts,
 * handling its stopped jobs and taking its orders. Slots are filled by name, so one name can carry
 * only one value; the currency text therefore has two, {currency} for the order and {currency2}
 * for the till. With number 1042, USD and EUR it reads “Order 1042 is in USD, but the till counts
 * in EUR.”, and swapping the two would turn its meaning round. The texts about who set the
 * connection up stay apart because one person is switched off and the other no longer exists,
 * though both are cured by saving again as somebody else.
 */
export const errorsStore = {
  'errors.woo.add_api_keys_first': 'Add the store’s API keys first.',
  'errors.woo.add_woocommerce_api_keys_connection_first': 'Add the store’s API keys to the connection first.',
  'errors.woo.another_store':
    'The new address leads to another store, which needs a connection of its own. Put the old address back, or disconnect this one.',
  'errors.woo.choose_least_one_order_status_counts':
    'Choose at least one status in which an order counts as sold.',
  'errors.woo.conflict_already_been_settled': 'This conflict has already been settled.',
  'errors.woo.connection_nobody_act_save_again_while':
    'The connection has nobody to act for it. Save it again while signed in.',
  'errors.woo.give_connection_name': 'Give the connection a name.',
  'errors.woo.leave_username_password_out_address': 'Leave the username and password out of the address.',
  'errors.woo.not_web_address_should_look_like':
    'That is not a web address. It should look like https://shop.example.com.',
  'errors.woo.only_job_stopped_set_aside': 'Only a job that has stopped can be set aside.',
  'errors.woo.only_job_stopped_tried_again': 'Only a job that has stopped can be tried again.',
  'errors.woo.order_number_currency_but_till_counts':
    'Order {number} is in {currency}, but the till counts in {currency2}.',
  'errors.woo.person_who_set_up_connection_been':
    'The person who set up this connection has been switched off. Save it again as somebody else.',
  'errors.woo.person_who_set_up_connection_no':
    'The person who set up this connection no longer exists. Save it again as somebody else.',
  'errors.woo.public_webhook_address_must_use_https': 'The public address must use https.',
  'errors.woo.public_webhook_address_not_web_address': 'The public address is not a web address.',
  'errors.woo.sku_taken_on_website':
    'The website uses the SKU {sku} for something else, such as a variation or a bundle. Give one of them another SKU.',
  'errors.woo.turn_webhooks_enter_public_https_address':
    'Turn webhooks on and enter the public https address first.',
  'errors.woo.website_must_use_https_keys_never':
    'The website must use https, so that the keys never travel in the clear.',
} as const;
