/**
 * Holds the findings shown on the dashboard, as a title and one or more details under a shared
 * stem. A suffix such as detail_lead, detail_thin or detail_item marks a variant that names extra
 * values, so the caller must choose the key whose placeholders it can fill. Braces follow ICU
 * MessageFormat: in stockout_risk.detail, days = 0 hits the exact =0 case and gives “won’t last
 * another day”, 1 gives “lasts 1 more day” and 3 “lasts 3 more days”. Limits such as 60 days or 20
 * minutes are fixed words here, so they must be kept equal to the limits used in the calculation.
 */
export const dashboardInsights = {
  'dashboard.insight.no_trade.title': 'No sales to read yet',
  'dashboard.insight.no_trade.detail':
    'Once you sell, this is where you see what is going well and what needs you.',
  'dashboard.insight.sales_up.title': 'Sales are up {percent}%',
  'dashboard.insight.sales_up.detail': '{now}, against {before} in the period before.',
  'dashboard.insight.sales_up.detail_lead':
    '{now}, against {before} in the period before. {name} rose the most.',
  'dashboard.insight.sales_down.title': 'Sales are down {percent}%',
  'dashboard.insight.sales_down.detail':
    '{cause, select, customers {Fewer people bought.} spend {People spent less each time.} other {Less was sold than in the period before.}}',
  'dashboard.insight.sales_down.detail_drag':
    '{cause, select, customers {Fewer people bought.} spend {People spent less each time.} other {Less was sold than in the period before.}} {name} fell the most, from {before} to {now}.',
  'dashboard.insight.margin_down.title': 'Your margin fell from {before}% to {now}%',
  'dashboard.insight.margin_down.detail': 'Check for costs that rose and for discounts.',
  'dashboard.insight.margin_down.detail_thin': '{name} earns only {margin}%. Check its cost and its price.',
  'dashboard.insight.net_loss.title': 'Expenses of {expenses} are above the gross profit of {profit}',
  'dashboard.insight.net_loss.detail': 'This period ran at a loss. See where the money went.',
  'dashboard.insight.expenses_heavy.title': 'Expenses take {percent}% of the gross profit',
  'dashboard.insight.expenses_heavy.detail': 'Little is left over. Look at the largest expenses first.',
  'dashboard.insight.discounts_high.title': 'Discounts take {percent}% off your sales',
  'dashboard.insight.discounts_high.detail': '{amount} was given away. See who gives discounts, and why.',
  'dashboard.insight.refunds_high.title': 'Refunds are {percent}% of sales',
  'dashboard.insight.refunds_high.detail': 'See which items come back, and who refunds them.',
  'dashboard.insight.month_projection.title': '{month} is heading for {amount}',
  'dashboard.insight.month_projection.detail':
    'That is {direction, select, up {up} other {down}} {percent}% on last month’s {last}, at {rate} a day with {count, plural, one {# day} other {# days}} to go.',
  'dashboard.insight.stockout_risk.title':
    '{count, plural, one {# item runs} other {# items run}} out within a week',
  'dashboard.insight.stockout_risk.detail':
    '{name} sells {per_day} a day and {days, plural, =0 {won’t last another day} one {lasts # more day} other {lasts # more days}}. Order it now.',
  'dashboard.insight.dead_stock.title':
    '{amount} is tied up in {count, plural, one {# item that doesn’t} other {# items that don’t}} sell',
  'dashboard.insight.dead_stock.detail': 'No sale for 60 days. Try an offer, or a return to the supplier.',
  'dashboard.insight.dead_stock.detail_item': 'No sale for 60 days. Start with {name}, worth {amount}.',
  'dashboard.insight.overstock.title':
    '{count, plural, one {# item has} other {# items have}} over four months of stock',
  'dashboard.insight.overstock.detail': 'That is {amount} on the shelves. Order less of them next time.',
  'dashboard.insight.thin_margin.title': '{name} earns only {margin}%',
  'dashboard.insight.thin_margin.detail': 'It sells well but leaves little. Check its cost and its price.',
  'dashboard.insight.rhythm.title': '{day} is your best day, and {hour} your busiest hour',
  'dashboard.insight.rhythm.detail': 'That hour brings {share}% of takings. Have enough people on.',
  'dashboard.insight.rhythm.detail_quiet':
    'That hour brings {share}% of takings; {quiet_hour} only {quiet_share}%.',
  'dashboard.insight.lapsed.title':
    '{count, plural, one {# regular has} other {# regulars have}} not been back for 60 days',
  'dashboard.insight.lapsed.detail': 'A message or an offer may bring them back.',
  'dashboard.insight.loyal.title': '{percent}% of your customers are returning ones',
  'dashboard.insight.loyal.detail': 'People who buy from you come back.',
  'dashboard.insight.anonymous.title': 'Only {percent}% of sales have a name on them',
  'dashboard.insight.anonymous.detail': 'Add the customer at the till to learn who comes back.',
  'dashboard.insight.owed.title': 'Customers owe you {amount}',
  'dashboard.insight.owed.detail':
    '{count, plural, one {# customer has} other {# customers have}} a balance to pay.',
  'dashboard.insight.data_health.title':
    '{count, plural, one {# record needs} other {# records need}} putting right',
  'dashboard.insight.data_health.detail':
    '{checks, plural, one {# check} other {# checks}} of prices, stock, barcodes and customers found something. Until it is fixed, your figures may be off.',
  'dashboard.insight.kitchen_slow.title':
    '{minutes, plural, one {The kitchen takes # minute a ticket} other {The kitchen takes # minutes a ticket}}',
  'dashboard.insight.kitchen_slow.detail': '{slow} of {total} tickets took over 20 minutes.',
  'dashboard.insight.turns_low.title': 'Each table is used {turns} times a day',
  'dashboard.insight.turns_low.detail': 'Tables stand empty. An offer for the quiet hours may fill them.',
  'dashboard.insight.expired_stock.title':
    '{count, plural, one {# expired batch is} other {# expired batches are}} still in stock',
  'dashboard.insight.expired_stock.detail': 'Take expired stock off the shelf and write it off.',
  'dashboard.insight.expiring_30.title':
    '{count, plural, one {# batch expires} other {# batches expire}} within 30 days',
  'dashboard.insight.expiring_30.detail': 'Sell this stock first, or return it to the supplier.',
  'dashboard.insight.laundry_late.title': 'Only {percent}% of tickets were ready on time',
  'dashboard.insight.laundry_late.detail':
    'A ticket takes {hours} hours on average. Promise later, or find what holds the work up.',
  'dashboard.insight.laundry_uncollected.title':
    '{count, plural, one {# ready ticket is} other {# ready tickets are}} over a week old',
  'dashboard.insight.laundry_uncollected.detail':
    '{amount} is still to be paid. Remind the customers to collect.',
  'dashboard.insight.repair_stuck.title':
    '{count, plural, one {# job is} other {# jobs are}} still waiting for approval',
  'dashboard.insight.repair_stuck.detail':
    'Booked in over three days ago. Call the customer for a yes or a no.',
  'dashboard.insight.repair_overdue.title':
    '{count, plural, one {# job is past its} other {# jobs are past their}} promised time',
  'dashboard.insight.repair_overdue.detail': 'Finish late jobs first, or give the customer a new date.',
  'dashboard.insight.no_shows.title': '{percent}% of bookings did not turn up',
  'dashboard.insight.no_shows.detail': 'A reminder the day before, or a deposit, keeps people coming.',
  'dashboard.insight.empty_week.title': 'Nothing is booked for the next 7 days',
  'dashboard.insight.empty_week.detail': 'Ask your regulars to book their next visit.',
  'dashboard.insight.picks_backlog.title':
    '{count, plural, one {# pick list is} other {# pick lists are}} waiting to go out',
  'dashboard.insight.picks_backlog.detail': 'Clear the oldest first.',
  'dashboard.insight.slow_turns.title': 'Stock turns only {turns} times a year',
  'dashboard.insight.slow_turns.detail': '{amount} is on the shelves. Order less of what moves slowly.',
  'dashboard.insight.one_category.title': '{name} brings {percent}% of sales',
  'dashboard.insight.one_category.title_uncategorised': 'Items without a category bring {percent}% of sales',
  'dashboard.insight.one_category.detail': 'Much depends on this one group. Keep it in stock.',
  'dashboard.insight.fashion_late.title': '{count, plural, one {# order is} other {# orders are}} late',
  'dashboard.insight.fashion_late.detail': 'Finish late orders first, or agree a new date with the client.',
  'dashboard.insight.fashion_owing.title': '{amount} is still to be collected on orders',
  'dashboard.insight.fashion_owing.detail': 'You hold {amount} in deposits.',
} as const;
