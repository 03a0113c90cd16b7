/*
 * Holds the Spanish wording for messages the business sends or shows: short in-app notices, event
 * names with their hints, customer reminders and statements, and the pieces from which emails are
 * put together. Callers pick an entry by its dotted key and supply values for the names in braces,
 * so those names are a contract with the calling code and must survive any rewording. Many
 * messages come in parts, a heading plus a `_help`, `_why` or `_amount` companion, which have to
 * agree in meaning. Plural and date forms use ICU message syntax, so the text needs a formatter
 * that understands it, not simple substitution.
 */
import type { Texts } from '../texts.ts';

/**
 * Keep the ICU forms intact: in `count_result`, 1 line and 3 products give "1 línea contada, 3
 * productos ajustados.", and `first_rows` drops the number for 1 but gives "Las primeras 5 filas"
 * for 5. `{date, date}` formats a date value, whereas the bare `{date}` in `gym_dues` and
 * `{due_date}` in reminders insert what they receive, so pass finished text there. `{percent}%`
 * already has its sign. `{problem}` in `count_run_again` precedes a new sentence and must bring
 * its own full stop. Use `a_cashier` mid-sentence and `cashier_first` at the start, as only the
 * capital differs.
 */
export const notifications: Texts = {
  'notifications.notice.backup_done': 'Copia de seguridad diaria terminada',
  'notifications.notice.backup_failed': 'Falló la copia de seguridad diaria',
  'notifications.notice.sample_failed': 'No se pudieron cargar los datos de ejemplo',
  'notifications.notice.sample_later':
    'Su negocio está configurado. Puede intentarlo de nuevo en Ajustes › Apariencia.',
  'notifications.notice.check_backup_folder': 'Revise la carpeta de las copias en Configuración.',
  'notifications.notice.backup_folder_missing': 'No se puede usar la carpeta de copias',
  'notifications.notice.backup_kept_here':
    'La copia de hoy está en este equipo. Revise la carpeta de copias en Ajustes.',
  'notifications.notice.backup_spoilt': 'La última copia que contiene está dañada. Use otra memoria USB.',
  'notifications.notice.backup_only_here': 'Sus copias de seguridad están solo en este equipo',
  'notifications.notice.backup_only_here_why':
    'Si se estropea o lo roban, se pierden con él. Elija una memoria USB en Ajustes › Copias de seguridad.',
  'notifications.notice.backup_no_room':
    'El disco está lleno. Libere espacio para que se puedan hacer copias de nuevo.',
  'notifications.notice.backup_restored': '{name} restauró una copia de seguridad',
  'notifications.notice.backup_restored_lost':
    'Ventas posteriores que ahora faltan: {count}, por valor de {amount}. Los datos reemplazados están en {path}',
  'notifications.notice.backup_restored_others': 'También faltará: {list}',
  'notifications.notice.backup_restored_laybys':
    'Estos apartados se iniciaron, pagaron o cerraron después: {list}. Compárelos con sus recibos',
  'notifications.notice.backup_restored_customers':
    'Estos clientes han pagado, renovado, recogido o cambiado algo desde entonces: {list}. Regístralo de nuevo. Hasta entonces no reciben recordatorios al respecto',
  'notifications.notice.layby_missing': 'Hay apartados más recientes que la copia de seguridad',
  'notifications.notice.backup_restored_website':
    'El sitio web no ofrece lo vendido desde entonces hasta que lo cuentes aquí',
  'notifications.notice.numbers_skipped': 'Los recibos nuevos tienen ahora números más altos',
  'notifications.notice.numbers_skipped_why':
    'Puede que haya clientes con recibos más recientes que la copia de seguridad. Esos números no se vuelven a usar.',
  'notifications.notice.reminders_held':
    'Los clientes no reciben recordatorios de pago automáticos hasta el {date, date}. Registre antes lo que han pagado desde entonces',
  'notifications.notice.computer_replaced': 'Este equipo ha ocupado el lugar del antiguo',
  'notifications.notice.enter_passwords_again':
    'Vuelva a escribir las contraseñas de sus cuentas de correo, SMS y WhatsApp en Configuración › Notificaciones. Hasta entonces no sale ningún mensaje',
  'notifications.notice.add_webhooks_again':
    'Elimine sus webhooks y añádalos de nuevo en Configuración › Webhooks',
  'notifications.notice.lost_computer_found':
    'Si Zorvaline vuelve a funcionar en el ordenador antiguo, enviará recordatorios y cambiará su sitio web según sus registros antiguos. Quítelo de allí. Si ya no tiene ese ordenador, cambie las contraseñas de sus cuentas de correo y SMS, y elimine sus claves de API en el sitio web',
  'notifications.notice.backup_ends':
    'La última venta de la copia es {number}, del {date, date}. Registre lo vendido después',
  'notifications.notice.backup_comes_back':
    'Sus otros equipos comparten estos registros. Cuando Configuración › Sincronización no muestre ningún problema, registre solo lo que aún falte',
  'notifications.notice.backup_cash':
    'Lo que registre como pagado en efectivo cuenta como si estuviera en la caja. No lo incluya en el fondo de caja inicial y, si ya está en otro sitio, regístrelo como «Salida de efectivo»',
  'notifications.notice.backup_recovered': 'Se restauró una copia de seguridad porque los datos no se abrían',
  'notifications.notice.backup_recovered_lost':
    'No se puede saber cuántas ventas faltan. Los datos reemplazados están en {path}',
  'notifications.notice.online_copy_not_sent': 'No se envió la copia en línea',
  'notifications.notice.online_copy_later': 'Se intentará otra vez con la próxima copia de seguridad.',
  'notifications.notice.books_need_checking': 'Hay que revisar los datos',
  'notifications.notice.books_problem':
    'Zorvaline encontró un problema en sus datos y los revisará otra vez la próxima vez que se inicie. Conserve sus copias de seguridad.',
  'notifications.notice.sale_voided': 'Venta {number} anulada',
  'notifications.notice.sale_voided_because': '{amount} anulados: {reason}',
  'notifications.notice.sale_voided_amount': '{amount} anulados',
  'notifications.notice.booked_twice': '{name} tiene dos citas a la vez el {date, date}: {first}, {second}',
  'notifications.notice.booked_twice_help':
    'Se reservaron en dos equipos. Cambie la hora o la persona de una de ellas.',
  'notifications.notice.charged_twice': '{first} y {second} cobran el mismo pedido',
  'notifications.notice.charged_twice_help':
    'Se hicieron en dos equipos. Anule una de las ventas en el equipo donde se hizo y devuelva el dinero si se cobró dos veces.',
  'notifications.notice.counted_apart': 'Puede que {name} esté dos veces en el stock',
  'notifications.notice.counted_apart_help':
    'Revise el estante. Un conteo ya había encontrado más o menos esa cantidad de más, o alguien la había añadido a mano, antes de que otro equipo, que no lo sabía, registrara la entrega.',
  'notifications.notice.deposit_left': 'El anticipo {receipt} de {amount} llegó tarde para {ref}',
  'notifications.notice.deposit_left_help':
    'Se cobró en un equipo mientras en otro se entregaba o cancelaba el trabajo. Abra {ref}, anule el anticipo y devuelva el dinero.',
  'notifications.notice.former_reader': '{name} ya no puede iniciar sesión, pero sigue recibiendo informes',
  'notifications.notice.former_reader_help':
    'Se envían informes o avisos a {address}. Quite esa dirección de los ajustes de notificaciones, salvo que la lea otra persona.',
  'notifications.notice.work_untaxed': '«{name}» se vende sin impuesto',
  'notifications.notice.work_untaxed_help':
    'Su impuesto habitual es {tax}. Si este trabajo también lo lleva, elíjalo en este producto. Los clientes pagan lo mismo.',
  'notifications.notice.paid_twice': '{first} y {second} pagan lo mismo',
  'notifications.notice.paid_twice_help':
    'Se registraron en dos equipos con importes distintos. Elimina uno de los gastos, salvo que se pagaran los dos.',
  'notifications.notice.received_apart': 'Los artículos de {number} se recibieron en dos equipos',
  'notifications.notice.received_apart_help':
    'Ninguno sabía del otro. Si fue una sola entrega, abre la orden e indícalo en «Mercancía recibida».',
  'notifications.notice.received_twice': 'Los artículos de {number} se recibieron dos veces',
  'notifications.notice.received_twice_help':
    'Se registraron en dos equipos. El stock y el saldo del proveedor no cuentan más de lo que se había pedido. Cuente los artículos.',
  'notifications.notice.returned_twice': 'Los artículos de {number} se devolvieron dos veces',
  'notifications.notice.returned_twice_help':
    'La venta se devolvió o se anuló en dos equipos. El stock y la cuenta del cliente lo cuentan una sola vez. Compruebe si se devolvió dinero dos veces.',
  'notifications.notice.sent_back_apart':
    'Los artículos de {number} se devolvieron al proveedor en dos equipos',
  'notifications.notice.sent_back_apart_help':
    'Ninguno sabía del otro. Si fue una sola devolución, vuelva a pedir y recibir lo que se registró dos veces.',
  'notifications.notice.sent_back_twice': 'Los artículos de {number} se enviaron de vuelta dos veces',
  'notifications.notice.sent_back_twice_help':
    'Se devolvieron al proveedor en dos equipos. El stock y el saldo del proveedor no cuentan más de lo que había llegado. Cuente los artículos.',
  'notifications.notice.entered_twice': '{first} y {second} dicen lo mismo',
  'notifications.notice.entered_twice_help':
    'Se registraron en dos equipos que no sabían el uno del otro. Si ocurrió una sola vez, anula uno de los dos.',
  'notifications.notice.recorded_twice': 'El pago «{reference}» de {amount} se registró dos veces',
  'notifications.notice.recorded_twice_help':
    'Se introdujo en dos equipos y cuenta una sola vez. Si el dinero llegó dos veces, registra de nuevo el segundo pago.',
  'notifications.notice.supplier_paid_twice': 'A {name} se le pagaron {amount} en dos equipos',
  'notifications.notice.supplier_paid_twice_help':
    'Compruebe si el dinero salió dos veces. Si no fue así, registre uno de los pagos como reembolso.',
  'notifications.notice.customer_paid_apart': 'Un pago de {amount} de {name} se registró en dos equipos',
  'notifications.notice.customer_paid_apart_help':
    'Compruebe si el dinero llegó dos veces. Si no fue así, anule uno de los pagos.',
  'notifications.notice.card_overspent': 'De la tarjeta de regalo {number} se gastaron {amount} de más',
  'notifications.notice.card_overspent_help':
    'La aceptaron cajas que aún no se habían sincronizado. Si conoces al cliente, pídele el resto y recarga la tarjeta.',
  'notifications.notice.wages_paid_twice': '{first} y {second} pagan los mismos días',
  'notifications.notice.wages_paid_twice_help':
    'Se pagaron en dos equipos. Retira la que no se llegó a pagar, o registra una deducción a quien recibió dinero dos veces.',
  'notifications.notice.barcode_shared': '{first} y {second} tienen el mismo código de barras',
  'notifications.notice.barcode_shared_help':
    'Se añadieron en dos equipos, y cada caja puede vender uno distinto. Si son el mismo artículo, ponga a 0 las existencias de uno, súmelas a las del otro y elimine después el primero.',
  'notifications.notice.sale': 'Venta {number}',
  'notifications.notice.sale_amount': 'Completada por {amount}',
  'notifications.notice.refund': 'Reembolso {number}',
  'notifications.notice.refund_because': 'Se devolvieron {amount}: {reason}',
  'notifications.notice.refund_amount': 'Se devolvieron {amount}',
  'notifications.notice.large_discount': 'Descuento grande en {number}',
  'notifications.notice.large_discount_amount': '{discount} de descuento sobre un subtotal de {subtotal}',
  'notifications.notice.online_order': 'Nuevo pedido en línea n.º {number}',
  'notifications.notice.online_order_check': 'Revise el pedido en línea n.º {number}',
  'notifications.notice.online_order_stopped': 'No se pudo recibir un pedido en línea',
  'notifications.notice.online_store_check': 'Revise productos de la tienda en línea',
  'notifications.notice.online_store_no_cost': 'Productos nuevos del sitio web no tienen precio de costo',
  'notifications.notice.online_store_enter_cost':
    'Indique lo que paga por ellos antes de venderlos, o sus ventas contarán como pura ganancia. Si son muchos, exporte sus productos, rellene la columna «cost_price» e importe ese archivo.',
  'notifications.notice.online_cash_on_delivery': '¿Quién cobra los pagos contra reembolso?',
  'notifications.notice.online_cash_on_delivery_help':
    'Se registran como dinero en el banco. Si los cobra usted, indíquelo en los ajustes de la tienda en línea.',
  'notifications.notice.online_store_stopped': 'No se pudo sincronizar la tienda en línea',
  'notifications.notice.online_order_items': 'Artículos pedidos en el sitio web: {count}',
  'notifications.notice.shift_opened': 'Turno abierto por {name}',
  'notifications.notice.shift_float': 'Fondo de caja {amount}',
  'notifications.notice.drawer_short': 'Faltó dinero en el cajón al cerrar',
  'notifications.notice.drawer_over': 'Sobró dinero en el cajón al cerrar',
  'notifications.notice.drawer_difference': '{name} cerró con una diferencia de {amount}',
  'notifications.notice.shift_balanced': 'Turno n.º {number} cerrado; el cajón cuadró',
  'notifications.notice.shift_over': 'Turno n.º {number} cerrado con sobrante',
  'notifications.notice.shift_short': 'Turno n.º {number} cerrado con faltante',
  'notifications.notice.shift_figures':
    'Cajero: {cashier}\nVentas: {sales}\nEsperado: {expected}\nContado: {counted}\nDiferencia: {difference}',
  'notifications.notice.unknown': 'Desconocido',
  'notifications.notice.a_cashier': 'un cajero',
  'notifications.notice.cashier_first': 'Un cajero',
  'notifications.notice.a_customer': 'un cliente',
  'notifications.notice.a_supplier': 'un proveedor',
  'notifications.notice.customer': 'Cliente',
  'notifications.notice.low_stock': 'Existencias bajas: {name}',
  'notifications.notice.low_stock_left': 'Solo quedan {left} (nivel de reposición {level})',
  'notifications.notice.branch_sold_out': 'Agotado en {branch}: {name}',
  'notifications.notice.other_branches_have': 'Quedan {left} en todo el negocio',
  'notifications.notice.many_low':
    '{count, plural, one {# producto tiene existencias bajas} other {# productos tienen existencias bajas}}',
  'notifications.notice.many_low_among': 'Entre ellos, {names}',
  'notifications.notice.count_completed': 'Conteo de inventario {number} terminado',
  'notifications.notice.count_result':
    '{lines, plural, one {# línea contada} other {# líneas contadas}}, {products, plural, one {# producto ajustado} other {# productos ajustados}}.',
  'notifications.notice.count_stopped': 'Conteo de inventario {number} detenido',
  'notifications.notice.count_run_again':
    '{problem} Lo que ya se ajustó no se deshizo: corríjalo y vuelva a ejecutarlo.',
  'notifications.notice.issue_asked_from': 'Existencias solicitadas a {place}',
  'notifications.notice.issue_on_its_way': '{number} va en camino a {place}',
  'notifications.notice.issue_sign': 'Firme cuando llegue',
  'notifications.notice.issue_short': '{number} llegó incompleta',
  'notifications.notice.issue_short_line': '{name}: {received} de {issued}',
  'notifications.notice.waiting_for_level': '{number} espera la aprobación «{level}»',
  'notifications.notice.waiting_for_approval': '{number} espera aprobación',
  'notifications.notice.level_of': 'Nivel {level} de {total}',
  'notifications.notice.approved': '{number}: aprobado',
  'notifications.notice.turned_down_at': '{number}: rechazado en «{level}»',
  'notifications.notice.turned_down': '{number}: rechazado',
  'notifications.notice.approval': 'aprobación',
  'notifications.notice.cheque_can_be_banked': 'El cheque {cheque} de {name} ya se puede depositar',
  'notifications.notice.cheque_due': 'El cheque {cheque} a {name} está por presentarse al cobro',
  'notifications.notice.cheque_amount_due': '{amount}, vence el {due, date}',
  'notifications.notice.cheque_bounced': 'El cheque {cheque} fue rechazado',
  'notifications.notice.machine_down': '{name} no funciona',
  'notifications.notice.support_request': 'Solicitud de soporte {number}',
  'notifications.notice.not_sent': 'No se pudo enviar al servidor: {record}',
  'notifications.notice.not_sent_help':
    'Fallaron todos los intentos. Abra Configuración, Sincronización para volver a intentarlo.',
  'notifications.notice.job_ready': 'La reparación {number} está lista para recoger',
  'notifications.notice.laundry_to_deliver': 'La boleta {number} está lista para entregar',
  'notifications.notice.laundry_ready': 'La boleta {number} está lista para recoger',
  'notifications.notice.laundry_status': 'Boleta {number} — {status}',
  'notifications.notice.order_ready_for': '{number} está listo para {name}',
  'notifications.notice.balance_to_collect': 'Saldo por cobrar: {amount}',
  'notifications.notice.paid_in_full': 'Pagado por completo',
  'notifications.notice.kitchen_ticket': '{station}: nueva comanda {number}',
  'notifications.notice.kitchen': 'Cocina',
  'notifications.notice.takeaway': 'Para llevar',
  'notifications.notice.items': '{count, plural, one {# artículo} other {# artículos}}',
  'notifications.notice.guests': '{count, plural, one {# comensal} other {# comensales}}',
  'notifications.notice.order_ahead': 'Nuevo pedido anticipado de {name}',
  'notifications.notice.table_order': 'Nuevo pedido de {table}',
  'notifications.notice.a_qr_code': 'un código QR',
  'notifications.notice.off_menu': 'Artículos que ya no están en el menú: {count}',
  'notifications.notice.qr_order_at': 'Pedido por QR: {table}',
  'notifications.notice.new_order_at': 'Nuevo pedido: {table}',
  'notifications.notice.items_added_at':
    '{count, plural, one {# artículo agregado} other {# artículos agregados}}: {table}',
  'notifications.notice.being_prepared': 'En preparación: {table}',
  'notifications.notice.about_minutes': 'unos {minutes} min',
  'notifications.notice.ready_to_serve': 'Listo para servir: {table}',
  'notifications.notice.called_again':
    '{call, selectordinal, one {#.º} other {#.º}} aviso, listo para servir: {table}',
  'notifications.notice.asks_for_you': '{table} le llama',
  'notifications.notice.look_after': 'Ahora atiende {tables}',
  'notifications.notice.more_tables': '{count} mesas más',
  'notifications.notice.tables_handed_over': 'Le pasaron mesas a su cargo',
  'notifications.notice.covering_tables': 'Cubre {count} mesas',
  'notifications.notice.not_picked_up': 'Nadie ha recogido los platos de {table}',
  'notifications.notice.unanswered':
    'listo hace {minutes} min, {calls, plural, one {# aviso} other {# avisos}} sin respuesta',
  'notifications.event.sale_completed': 'Venta completada',
  'notifications.event.sale_voided': 'Venta anulada',
  'notifications.event.sale_refunded': 'Reembolso o devolución',
  'notifications.event.large_discount': 'Descuento grande',
  'notifications.event.shift_opened': 'Turno abierto',
  'notifications.event.shift_closed_difference': 'Diferencia de cajón al cerrar',
  'notifications.event.low_stock': 'Existencias que se agotan',
  'notifications.event.sync_failed': 'Sincronización fallida',
  'notifications.payment_reminder.subject': 'Recordatorio de pago de {business}',
  'notifications.payment_reminder.body':
    'Hola, {customer}:\n\nLe recordamos que debe {balance} a {business}; la primera parte vence el {due_date}.\n\nSi ya pagó, muchas gracias; no tenga en cuenta este mensaje.\n\n{business}',
  'notifications.payment_reminder.sms':
    '{business}: Hola, {customer}. Tiene {balance} por pagar; la primera parte vence el {due_date}. Gracias.',
  'notifications.statement.subject': 'Su estado de cuenta de {business}',
  'notifications.statement.body':
    'Hola, {customer}:\n\nAdjuntamos su estado de cuenta de {business}. Su saldo pendiente es de {balance}.',
  'notifications.gym_dues.subject': 'Su membresía {plan} termina el {date}',
  'notifications.gym_dues.body':
    'Hola, {name}: su membresía {plan} en {business} termina el {date}. Renuévela en recepción para seguir viniendo sin interrupción.',
  'notifications.gym_dues.sms':
    '{business}: hola, {name}. Su membresía {plan} termina el {date}. Renuévela en recepción para seguir entrenando.',
  'notifications.email.statement.headline': 'Su estado de cuenta de {business}',
  'notifications.email.invoice.subject': 'Cotización {invoice_no} de {business}',
  'notifications.email.dear': 'Hola, {name}:',
  'notifications.email.invoice.intro':
    'Abajo y en el archivo adjunto tiene nuestra cotización {invoice_no}. Vale hasta el {date}.',
  'notifications.email.attached': 'El documento va adjunto a este correo para sus archivos.',
  'notifications.email.reason_marketing': 'Recibe este correo porque aceptó recibir noticias de {business}.',
  'notifications.email.reason_report':
    'Recibe este correo porque esta dirección es destinataria de un informe de {business}.',
  'notifications.email.report.eyebrow': 'Informe programado',
  'notifications.email.report.rows': 'Filas',
  'notifications.email.report.prepared': 'Preparado {time}',
  'notifications.email.report.attached': 'Las cifras completas van adjuntas en una hoja de cálculo.',
  'notifications.email.test.subject': 'Mensaje de prueba de {business}',
  'notifications.email.reason_staff':
    'Recibe este correo porque esta dirección está en la lista de avisos de {business}.',
  'notifications.email.receipt_no': 'Número de recibo',
  'notifications.email.outlet': 'Punto de venta',
  'notifications.email.cashier': 'Cajero',
  'notifications.email.total': 'Total',
  'notifications.email.discount_reason': 'Motivo del descuento',
  'notifications.email.note': 'Nota',
  'notifications.email.someone': 'Alguien del personal',
  'notifications.email.sale.headline': 'Venta {receipt_no}: {amount}',
  'notifications.email.sale.intro_at': '{cashier} completó una venta de {amount} en {outlet}.',
  'notifications.email.sale.intro': '{cashier} completó una venta de {amount}.',
  'notifications.email.discount.headline': 'Descuento grande en {receipt_no}',
  'notifications.email.discount.intro':
    'Se descontaron {discount} de un subtotal de {subtotal} ({percent}%), en una venta de {cashier}.',
  'notifications.email.discount.caption': '{percent}% de {subtotal}',
  'notifications.email.void.headline': 'La venta {receipt_no} se anuló',
  'notifications.email.void.intro_reason':
    'Se canceló una venta de {amount} después de completarla. Motivo indicado: {reason}',
  'notifications.email.void.intro': 'Se canceló una venta de {amount} después de completarla.',
  'notifications.email.void.cancelled': 'Cancelado',
  'notifications.email.refund.number': 'Número de reembolso',
  'notifications.email.refund.original': 'Venta original',
  'notifications.email.refund.by': 'Hecho por',
  'notifications.email.refund.method': 'Reembolsado con',
  'notifications.email.refund.restocked': 'Repuesto en existencias',
  'notifications.email.yes': 'Sí',
  'notifications.email.no': 'No',
  'notifications.email.reason': 'Motivo',
  'notifications.email.refund.items': 'Artículos devueltos',
  'notifications.email.refund.headline': 'Reembolso {return_no}: {amount}',
  'notifications.email.refund.intro': 'Se devolvieron {amount} a {customer} de la venta {receipt_no}.',
  'notifications.email.refund.total': 'Reembolsado',
  'notifications.email.shift.opened': 'Apertura',
  'notifications.email.shift.float': 'Fondo de caja inicial',
  'notifications.email.shift.opened_intro': '{name} abrió una caja con un fondo de {amount}.',
  'notifications.email.shift.closed': 'Cierre',
  'notifications.email.shift.closed_by': 'Cerrado por',
  'notifications.email.shift.cash': 'Efectivo en el cajón',
  'notifications.email.shift.expected': 'Esperado',
  'notifications.email.shift.counted': 'Contado',
  'notifications.email.shift.difference': 'Diferencia',
  'notifications.email.shift.short_headline': 'Faltan {amount} en el cajón',
  'notifications.email.shift.over_headline': 'Sobran {amount} en el cajón',
  'notifications.email.shift.closed_intro':
    '{name} cerró un turno, y el efectivo contado difería en {amount} de lo esperado.',
  'notifications.email.shift.caption': 'Esperado {expected}, contado {counted}',
  'notifications.email.stock.sku': 'SKU',
  'notifications.email.stock.in_stock': 'En existencia',
  'notifications.email.stock.reorder_level': 'Nivel de reposición',
  'notifications.email.stock.category': 'Categoría',
  'notifications.email.stock.supplier': 'Proveedor',
  'notifications.email.stock.by_location': 'Por lugar',
  'notifications.email.stock.others': 'También se agotan',
  'notifications.email.stock.headline': '{name}: quedan pocas existencias',
  'notifications.email.stock.intro':
    'Solo quedan {count} de {name}, en su nivel de reposición de {level} o por debajo.',
  'notifications.email.stock.caption': 'Nivel de reposición {level}',
  'notifications.email.stock.closing':
    'Las existencias están en Inventario, en la caja; con una orden de compra al proveedor llegan más.',
  'notifications.email.sync.intro':
    'Un cambio hecho en la caja no se pudo enviar al servidor central tras todos los intentos. Está a salvo en la caja.',
  'notifications.email.sync.record': 'Qué era',
  'notifications.email.sync.since': 'En espera desde',
  'notifications.email.sync.attempts': 'Intentos',
  'notifications.email.sync.error': 'Último error',
  'notifications.email.sync.closing':
    'Abra Configuración › Sincronización en la caja para volver a intentarlo.',
  'notifications.email.loyalty_points': 'Puntos de fidelidad',
  'notifications.email.receipt.preheader': '{amount} · recibo {receipt_no}',
  'notifications.email.receipt.headline_name': 'Gracias, {name}',
  'notifications.email.receipt.headline': 'Gracias por su compra',
  'notifications.email.receipt.intro':
    'Aquí tiene su recibo de {business}. El recibo impreso también va adjunto.',
  'notifications.email.reply_hint': '¿Tiene preguntas? Responda a este correo.',
  'notifications.email.receipt.subject': 'Su recibo {receipt_no} de {business}',
  'notifications.email.invoice.number': 'Número de cotización',
  'notifications.email.issue_date': 'Fecha de emisión',
  'notifications.email.valid_until': 'Válida hasta',
  'notifications.email.invoice.preheader': 'Cotización {invoice_no} · {amount}',
  'notifications.email.invoice.headline': 'Cotización {invoice_no}',
  'notifications.email.invoice.next_phone':
    'Para seguir adelante, o si tiene alguna pregunta, responda a este correo o llámenos al {phone}.',
  'notifications.email.invoice.next':
    'Para seguir adelante, o si tiene alguna pregunta, responda a este correo.',
  'notifications.email.report.intro': 'Aquí tiene «{name}» de {business}.',
  'notifications.email.report.first_rows':
    '{count, plural, one {La primera fila} other {Las primeras # filas}}',
  'notifications.email.test.body':
    'Este es un mensaje de prueba, enviado a las {time}.\n\nSi puede leerlo, los mensajes de Zorvaline le llegan.',
  'notifications.event.sale_completed_hint':
    'Cada venta completada. Útil para un propietario que no está en el mostrador; demasiado en una caja con mucho movimiento.',
  'notifications.event.sale_voided_hint': 'Una venta completada se canceló después.',
  'notifications.event.sale_refunded_hint': 'Se devolvió dinero a un cliente.',
  'notifications.event.large_discount_hint':
    'Una venta con un descuento del {percent}% o más de su subtotal.',
  'notifications.event.shift_opened_hint': 'Un cajero abrió una caja con un fondo inicial.',
  'notifications.event.shift_closed_difference_hint':
    'Se cerró un turno con un efectivo contado distinto del esperado.',
  'notifications.event.low_stock_hint': 'Un producto llegó a su nivel de reposición.',
  'notifications.event.sync_failed_hint':
    'Un cambio no se pudo enviar al servidor central tras todos los intentos.',
};
