/*
 * Supplies the Spanish wording for refusals, failed checks, missing records and printing,
 * connection and import problems, grouped by area in the key. It also covers some outcomes that
 * are not failures, such as a test message sent or a connection that worked. Some entries are
 * fragments for another entry's slot: the "who_" texts complete the sentence on who approves a
 * level, and the privacy "open_" texts fill the list of matters to settle. Such fragments need an
 * initial letter and grammar that suit the sentence around them. Print job names therefore exist
 * as singular, plural and capitalized plural.
 */
import type { Texts } from '../texts.ts';

/**
 * Slot names such as {sameLabel_label} or {MAX_CUSTOM_FILE_KB} must keep their exact spelling and
 * case. In select blocks the codes stay in English and an unlisted code takes the "other" wording:
 * a purchase order in state "received" asked to become "draft" reads "Esta orden está recibida,
 * así que no se puede marcar como borrador". A new state therefore needs its own branch, or it is
 * described as cancelled. Plurals may also change the verb: 3 days with 1 left gives "Eso gasta 3
 * días, y queda 1." Limits written as plain words, such as 5 MB, do not follow the checks
 * themselves.
 */
export const errors: Texts = {
  'errors.session_ended': 'Su sesión terminó. Inicie sesión otra vez.',
  'errors.unauthenticated': 'Inicie sesión antes.',
  'errors.permission_named':
    'Para esto hace falta el permiso «{right}», que su rol no tiene. Puede darlo alguien que gestione los usuarios.',
  'errors.permission': 'Usted no puede hacer esto. Consulte a un administrador.',
  'errors.forbidden': 'Usted no puede hacer esto.',
  'errors.invalid_credentials': 'El usuario o la contraseña no son correctos.',
  'errors.user_inactive': 'Esta cuenta está desactivada. Consulte a un administrador.',
  'errors.duplicate': 'Ya existe algo con el mismo nombre, código o número.',
  'errors.in_use': 'Esto todavía se usa en otro lugar, así que no se puede quitar.',
  'errors.busy': 'Sus datos están ocupados en este momento. Vuelva a intentarlo en un instante.',
  'errors.schema':
    'Sus datos no corresponden a esta versión de Zorvaline. Reinicie el programa y, si esto continúa, contacte con el soporte.',
  'errors.disk_full': 'No queda espacio en el disco. Libere espacio y vuelva a intentarlo.',
  'errors.not_writable': 'No se puede guardar ahí. Elija otra carpeta u otro nombre.',
  'errors.unexpected': 'Algo salió mal. Vuelva a intentarlo.',
  'errors.ipc.action_not_available': 'Esta acción no está disponible.',
  'errors.ipc.action_not_available_version': 'Esta acción no está disponible en esta versión.',
  'errors.ipc.feature_not_enabled_your_business': 'Esta función no está activada en su negocio.',
  'errors.validation.one_decimal_place': 'Use como máximo un decimal',
  'errors.validation.listed_once': 'Cada pieza puede aparecer solo una vez',
  'errors.validation.margin_under_100': 'Un margen debe ser menor que 100%.',
  'errors.validation.use_8_10_characters': 'Use de 8 a 10 caracteres',
  'errors.validation.use_8_10_letters_digits': 'Use de 8 a 10 letras o dígitos',
  'errors.validation.choose_time_such_as_0730': 'Elija una hora, como 07:30',
  'errors.validation.use_date_or_month_day': 'Use AAAA-MM-DD, o MM-DD para todos los años',
  'errors.validation.business_code_six_digits': 'El código del negocio tiene seis dígitos',
  'errors.validation.use_date_yyyy_mm_dd': 'Use una fecha con el formato AAAA-MM-DD',
  'errors.validation.use_time_like_0900': 'Use una hora como 09:00',
  'errors.validation.not_custom_field': 'Eso no es un campo personalizado',
  'errors.validation.too_many_custom_fields': 'Demasiados campos personalizados',
  'errors.validation.use_language_code': 'Use un código de idioma, como fr o yo',
  'errors.validation.use_hex_colour': 'Use un color hexadecimal de seis dígitos, por ejemplo #4f46e5',
  'errors.validation.choose_time_zone': 'Elija una zona horaria de la lista',
  'errors.validation.name_every_level': 'Dé un nombre a cada nivel',
  'errors.validation.ten_levels_most': 'Diez niveles como máximo',
  'errors.validation.workflow_needs_level': 'Un flujo activado necesita al menos un nivel',
  'errors.validation.name_every_department': 'Dé un nombre a cada departamento',
  'errors.validation.thirty_departments_most': 'Treinta departamentos como máximo',
  'errors.validation.department_listed_once': 'Cada departamento aparece una sola vez',
  'errors.validation.use_currency_code': 'Use un código de moneda de tres letras',
  'errors.validation.offer_one_period': 'Ofrezca al menos un período',
  'errors.validation.default_period_offered':
    'El período en que se abre el panel debe ser uno de los ofrecidos',
  'errors.validation.use_phone_digits': 'Use dígitos, con un + delante si hace falta',
  'errors.validation.use_time_hh_mm': 'Use una hora con el formato HH:MM',
  'errors.validation.required': 'Falta un dato obligatorio',
  'errors.validation.field_required': '{field}: es obligatorio',
  'errors.validation.invalid': 'Los datos no son válidos',
  'errors.validation.field_invalid': '{field}: no es válido',
  'errors.validation.add_item_cart': 'Agregue al menos un artículo al carrito',
  'errors.validation.add_item_quote': 'Agregue al menos un artículo a la cotización',
  'errors.validation.give_field_label': 'Dé un nombre al campo',
  'errors.validation.label_under_80_characters': 'El nombre debe tener menos de 80 caracteres',
  'errors.validation.field_most_100_choices': 'Un campo puede tener como máximo 100 opciones',
  'errors.validation.pattern_under_200_characters': 'El patrón debe tener menos de 200 caracteres',
  'errors.validation.add_one_garment': 'Agregue al menos una prenda',
  'errors.validation.enter_valid_email': 'Escriba un correo válido',
  'errors.validation.username_least_3_characters': 'El usuario debe tener al menos 3 caracteres',
  'errors.validation.use_username_characters': 'Use letras, números, puntos, guiones o guiones bajos',
  'errors.validation.password_least_6_characters': 'La contraseña debe tener al menos 6 caracteres',
  'errors.validation.pin_4_8_digits': 'El PIN debe tener de 4 a 8 dígitos',
  'errors.validation.assign_one_role': 'Asigne al menos un rol',
  'errors.validation.add_one_measurement': 'Agregue al menos una medida',
  'errors.validation.say_why_order_cancelled': 'Diga por qué se cancela el pedido',
  'errors.validation.choose_weekday_send': 'Elija qué día de la semana se envía',
  'errors.validation.choose_month_day_send': 'Elija qué día del mes se envía',
  'errors.validation.add_one_recipient': 'Agregue al menos un correo o un número de WhatsApp',
  'errors.validation.period_starts_before_ends': 'El período tiene que empezar antes de terminar',
  'errors.validation.period_five_years_less': 'Elija un período de cinco años o menos',
  'errors.validation.use_https_address':
    'Use una dirección https, o http solo para un servidor de su propia red',
  'errors.validation.whole_folder_path': 'Escriba la ruta completa de la carpeta',
  'errors.validation.use_date_like_2026_01_31': 'Use una fecha como 2026-01-31',
  'errors.validation.say_where_fields_go': 'Diga a dónde va cada campo en el sitio web',
  'errors.validation.use_woocommerce_property':
    'Use el nombre de una propiedad de WooCommerce, o meta: y la clave de un campo personalizado',
  'errors.validation.name_connection': 'Dé un nombre a la conexión',
  'errors.validation.enter_website_address': 'Escriba la dirección del sitio web',
  'errors.validation.consumer_key': 'Pegue la clave de cliente completa. Empieza con ck_',
  'errors.validation.consumer_secret': 'Pegue la clave secreta de cliente completa. Empieza con cs_',
  'errors.validation.use_port_from_1024': 'Use un puerto a partir del 1024',
  'errors.missing.account': 'No se encontró esa cuenta.',
  'errors.missing.applicant': 'No se encontró ese candidato.',
  'errors.missing.appointment': 'No se encontró esa cita.',
  'errors.missing.approval_request': 'No se encontró esa solicitud de aprobación.',
  'errors.missing.asset': 'No se encontró ese activo.',
  'errors.missing.batch': 'No se encontró ese lote.',
  'errors.missing.bill_materials': 'No se encontró esa lista de materiales.',
  'errors.missing.bin': 'No se encontró esa ubicación.',
  'errors.missing.branch': 'No se encontró esa sucursal.',
  'errors.missing.brand': 'No se encontró esa marca.',
  'errors.missing.category': 'No se encontró esa categoría.',
  'errors.missing.client': 'No se encontró ese cliente.',
  'errors.missing.collection': 'No se encontró esa colección.',
  'errors.missing.conflict': 'No se encontró ese conflicto.',
  'errors.missing.consignment': 'No se encontró esa consignación.',
  'errors.missing.consignment_line': 'No se encontró esa línea de la consignación.',
  'errors.missing.custom_field': 'No se encontró ese campo personalizado.',
  'errors.missing.customer': 'No se encontró ese cliente.',
  'errors.missing.customer_group': 'No se encontró ese grupo de clientes.',
  'errors.missing.delivery': 'No se encontró esa entrega.',
  'errors.missing.department': 'No se encontró ese departamento.',
  'errors.missing.document': 'No se encontró ese documento.',
  'errors.missing.equipment': 'No se encontró ese equipo.',
  'errors.missing.expense': 'No se encontró ese gasto.',
  'errors.missing.expense_category': 'No se encontró esa categoría de gastos.',
  'errors.missing.fabric': 'No se encontró esa tela.',
  'errors.missing.file': 'No se encontró ese archivo.',
  'errors.missing.file_field': 'No se encontró ese campo para archivos.',
  'errors.missing.fingerprint_face_sign': 'No se encontró ese inicio con huella o rostro.',
  'errors.missing.fitting': 'No se encontró esa prueba.',
  'errors.missing.garment': 'No se encontró esa prenda.',
  'errors.missing.generator': 'No se encontró ese generador.',
  'errors.missing.gift_card': 'No se encontró esa tarjeta de regalo.',
  'errors.missing.goal': 'No se encontró ese objetivo.',
  'errors.missing.group': 'No se encontró ese grupo.',
  'errors.missing.held_sale': 'No se encontró esa venta en espera.',
  'errors.missing.holiday': 'No se encontró ese feriado.',
  'errors.missing.invoice': 'No se encontró esa factura.',
  'errors.missing.item': 'No se encontró ese artículo.',
  'errors.missing.job_opening': 'No se encontró esa vacante.',
  'errors.missing.journal_entry': 'No se encontró ese asiento.',
  'errors.missing.kitchen_ticket': 'No se encontró esa comanda.',
  'errors.missing.laundry_ticket': 'No se encontró esa boleta de lavandería.',
  'errors.missing.lay_by': 'No se encontró ese apartado.',
  'errors.missing.layout': 'No se encontró ese diseño.',
  'errors.missing.leave_request': 'No se encontró esa solicitud de ausencia.',
  'errors.missing.leave_type': 'No se encontró ese tipo de ausencia.',
  'errors.missing.line': 'No se encontró esa línea.',
  'errors.missing.look': 'No se encontró ese conjunto.',
  'errors.missing.material': 'No se encontró ese material.',
  'errors.missing.measurement': 'No se encontró esa medida.',
  'errors.missing.measurement_profile': 'No se encontró esa ficha de medidas.',
  'errors.missing.measurement_template': 'No se encontró esa plantilla de medidas.',
  'errors.missing.measurements': 'No se encontraron esas medidas.',
  'errors.missing.modifier_group': 'No se encontró ese grupo de opciones.',
  'errors.missing.numbering_series': 'No se encontró esa serie de numeración.',
  'errors.missing.open_shift': 'Ese turno no se encontró, o ya no está abierto.',
  'errors.missing.order': 'No se encontró ese pedido.',
  'errors.missing.order_item': 'No se encontró ese artículo del pedido.',
  'errors.missing.parent_account': 'No se encontró esa cuenta principal.',
  'errors.missing.part': 'No se encontró ese repuesto.',
  'errors.missing.pay_component': 'No se encontró ese concepto de pago.',
  'errors.missing.payment_method': 'No se encontró esa forma de pago.',
  'errors.missing.payroll_run': 'No se encontró esa nómina.',
  'errors.missing.payslip': 'No se encontró ese recibo de nómina.',
  'errors.missing.person': 'No se encontró a esa persona.',
  'errors.missing.pick_line': 'No se encontró esa línea de preparación.',
  'errors.missing.pick_list': 'No se encontró esa lista de preparación.',
  'errors.missing.piece_rate': 'No se encontró ese pago por pieza.',
  'errors.missing.pre_order': 'No se encontró esa reserva.',
  'errors.missing.printer': 'No se encontró esa impresora.',
  'errors.missing.product': 'No se encontró ese producto.',
  'errors.missing.product_line_index': 'No se encontró el producto de la línea {index}.',
  'errors.missing.product_line_raw_name': 'No se encontró el producto «{raw_name}».',
  'errors.missing.product_variant': 'No se encontró esa variante del producto.',
  'errors.missing.promotion': 'No se encontró esa promoción.',
  'errors.missing.purchase_order': 'No se encontró esa orden de compra.',
  'errors.missing.purchase_order_item': 'No se encontró ese artículo de la orden de compra.',
  'errors.missing.reminder': 'No se encontró ese recordatorio.',
  'errors.missing.repair': 'No se encontró esa reparación.',
  'errors.missing.repair_job': 'No se encontró esa reparación.',
  'errors.missing.requisition': 'No se encontró esa solicitud de gasto.',
  'errors.missing.return': 'No se encontró esa devolución.',
  'errors.missing.review': 'No se encontró esa evaluación.',
  'errors.missing.rework': 'No se encontró esa corrección.',
  'errors.missing.role': 'No se encontró ese rol.',
  'errors.missing.sale': 'No se encontró esa venta.',
  'errors.missing.sale_item': 'No se encontró ese artículo de la venta.',
  'errors.missing.service': 'No se encontró ese servicio.',
  'errors.missing.shift': 'No se encontró ese turno.',
  'errors.missing.size_colour': 'No se encontró esa talla y color.',
  'errors.missing.stock_count': 'No se encontró ese conteo de inventario.',
  'errors.missing.stock_issue': 'No se encontró esa salida de almacén.',
  'errors.missing.style': 'No se encontró ese modelo.',
  'errors.missing.supplier': 'No se encontró ese proveedor.',
  'errors.missing.supplier_return': 'No se encontró esa devolución a proveedor.',
  'errors.missing.support_request': 'No se encontró esa solicitud de soporte.',
  'errors.missing.sync_job': 'No se encontró ese cambio por sincronizar.',
  'errors.missing.section': 'No se encontró esa zona.',
  'errors.missing.table': 'No se encontró esa mesa.',
  'errors.missing.target_table': 'No se encontró la mesa de destino.',
  'errors.missing.task': 'No se encontró esa tarea.',
  'errors.missing.tax_rate': 'No se encontró esa tasa de impuesto.',
  'errors.missing.time_entry': 'No se encontró ese tiempo anotado.',
  'errors.missing.transfer': 'No se encontró ese traspaso.',
  'errors.missing.transfer_line': 'Esa línea no está en este traspaso.',
  'errors.missing.unit': 'No se encontró esa unidad.',
  'errors.missing.user': 'No se encontró a esa persona.',
  'errors.missing.variant': 'No se encontró esa variante.',
  'errors.missing.variation': 'No se encontró esa variante.',
  'errors.missing.warehouse': 'No se encontró ese almacén.',
  'errors.missing.webhook': 'No se encontró ese webhook.',
  'errors.missing.website_connection': 'No se encontró esa conexión con el sitio web.',
  'errors.missing.worker': 'No se encontró a ese operario.',
  'errors.backup.not_written':
    'No se pudo crear la copia de seguridad. Compruebe que se puede escribir en la carpeta de copias.',
  'errors.backup.no_room':
    'No hay espacio suficiente en el disco para otra copia. Libere espacio o elija otra carpeta en Ajustes › Copias de seguridad.',
  'errors.backup.no_room_to_restore':
    'No hay espacio suficiente en este equipo para copiar esa copia de seguridad. Libere espacio e inténtelo de nuevo.',
  'errors.backup.not_copied_whole':
    'La copia de seguridad no se pudo copiar entera. Revise la unidad en la que está.',
  'errors.backup.already_restoring': 'Ya se está comprobando o restaurando una copia de seguridad.',
  'errors.backup.restoring':
    'Se está restaurando una copia de seguridad. Espere a que Zorvaline se abra de nuevo.',
  'errors.data_reset.system_data_changed':
    'El borrado habría cambiado datos del sistema ({what}), así que no se quitó nada.',
  'errors.data_reset.backup_failed':
    'La copia de seguridad falló, así que no se quitó nada. Revise la carpeta de copias en Configuración › Copias de seguridad y vuelva a intentarlo.',
  'errors.data_reset.cloud_unreachable':
    'No hay conexión con la nube, así que no se quitó nada: sus otros dispositivos enviarían los registros de vuelta. Conéctese a internet y vuelva a intentarlo.',
  'errors.data_reset.links_broken':
    'Algunos registros apuntarían a otros que faltan, así que no se quitó nada.',
  'errors.data_reset.links_unresolved':
    'No se pudo averiguar qué registros dependen de lo elegido, así que no se quitó nada.',
  'errors.data_reset.no_owner_left': 'No quedaría ninguna cuenta de propietario, así que no se quitó nada.',
  'errors.data_reset.not_acknowledged': 'Confirme que entiende que el borrado no se puede deshacer.',
  'errors.data_reset.nothing_chosen': 'Elija al menos un grupo de registros para borrar.',
  'errors.data_reset.owner_only': 'Solo un propietario puede borrar los datos.',
  'errors.data_reset.password_needed': 'Su cuenta no tiene contraseña. Defina antes una en Usuarios y roles.',
  'errors.data_reset.phrase_mismatch': 'Escriba el nombre del negocio tal como aparece: {phrase}',
  'errors.data_reset.plan_changed':
    'Otros registros dependen de lo elegido. Revise la lista otra vez antes de confirmar.',
  'errors.data_reset.rows_remain':
    '{count, plural, one {# registro no se pudo borrar} other {# registros no se pudieron borrar}}, así que no se quitó nada.',
  'errors.data_reset.unknown_group': 'No hay ningún grupo de registros llamado «{group}».',
  'errors.data_reset.wrong_password': 'Esa contraseña no es correcta.',
  'errors.recycle.give_reason_permanently_deleting': 'Dé un motivo para eliminar este registro para siempre.',
  'errors.recycle.kind_record_cannot_permanently_deleted':
    'Este tipo de registro no se puede eliminar para siempre.',
  'errors.recycle.kind_record_cannot_restored': 'Este tipo de registro no se puede recuperar.',
  'errors.recycle.meta_label_must_deleted_before':
    '{meta_label}: hay que eliminarlo antes de eliminarlo para siempre.',
  'errors.recycle.meta_label_not_deleted': '{meta_label}: no está eliminado.',
  'errors.recycle.meta_label_still_referenced_other_records':
    '{meta_label}: no se puede eliminar para siempre, porque otros registros todavía lo usan.',
  'errors.recycle.only_super_admin_someone_granted':
    'Solo el propietario, o alguien con ese permiso, puede eliminar registros para siempre.',
  'errors.translations.bad_language': '«{code}» no es un código de idioma. Use dos o tres letras, como yo.',
  'errors.translations.unknown_key': 'No hay ningún texto llamado «{key}».',
  'errors.translations.too_long': 'Ese texto es demasiado largo. Use como máximo 4000 caracteres.',
  'errors.translations.builtin_language': '{name} viene con Zorvaline y no se puede quitar.',
  'errors.unavailable.backups_in_own_folder':
    'Su negocio guarda las copias de seguridad solo en su propia carpeta.',
  'errors.unavailable.not_available': 'No disponible',
  'errors.unavailable.reveal_file':
    'El archivo va a las descargas de su navegador, donde este puede abrirlo.',
  'errors.unavailable.outside_storage': 'Ese lugar está fuera del almacenamiento de este negocio.',
  'errors.unavailable.backups_not_included': 'Las copias en línea no están incluidas para este negocio.',
  'errors.unavailable.backups_not_now':
    'Las copias en la nube de Zorvaline no están disponibles en este momento.',
  'errors.unavailable.no_account': 'Este equipo aún no está conectado a una cuenta de Zorvaline.',
  'errors.unavailable.platform_no_key':
    'Esta versión no tiene clave para verificar los ajustes de la plataforma, así que funciona sin ellos',
  'errors.unavailable.platform_incomplete': 'Los ajustes de la plataforma están incompletos',
  'errors.unavailable.platform_not_signed': 'Los ajustes de la plataforma no están firmados por Zorvaline',
  'errors.unavailable.platform_not_settings': 'Eso no son ajustes de la plataforma',
  'errors.unavailable.platform_malformed': 'Los ajustes de la plataforma tienen un formato incorrecto',
  'errors.unavailable.platform_not_read': 'No se pudieron leer los ajustes de la plataforma',
  'errors.unavailable.platform_not_reached': 'No se pudo conectar con la plataforma',
  'errors.unavailable.platform_not_fetched': 'No se pudieron obtener los ajustes de la plataforma',
  'errors.unavailable.biometric_system': 'No disponible en este sistema',
  'errors.unavailable.touch_id':
    'Esta Mac no tiene Touch ID, o no hay ninguna huella registrada en Configuración del Sistema',
  'errors.unavailable.windows_hello':
    'Windows Hello no está configurado en este equipo (Configuración › Cuentas › Opciones de inicio de sesión)',
  'errors.outlets.not_carried': '{product} no se vende en {outlet}.',
  'errors.outlets.not_an_outlet': 'Eso no es un punto de venta de esta sucursal.',
  'errors.license.main_business_type_kept':
    'El tipo principal de negocio no se puede quitar. Elija antes otro tipo principal.',
  'errors.system.demo_data_already_been_loaded_database': 'Los datos de ejemplo ya se habían cargado.',
  'errors.system.only_web_addresses_opened': 'Solo se pueden abrir direcciones web.',
  'errors.auth.current_secret_wrong': 'Su contraseña o PIN actual no es correcto.',
  'errors.visibility.not_yours':
    'Este registro es de otra persona. Si necesita ver los de todos, consulte a un administrador.',
  'errors.visibility.report_compares_people':
    'Este informe compara a las personas, así que necesita el derecho de ver los registros de todos.',
  'errors.approvals.approved_earlier_level':
    'Usted aprobó un nivel anterior, así que este lo tiene que aprobar otra persona.',
  'errors.approvals.changed_meanwhile':
    '{reference} se cambió entretanto y ahora suma {amount}. Vuelva a revisarlo antes de aprobarlo.',
  'errors.approvals.level_approved_by': 'El nivel {level}, {name}, lo aprueba {who}.',
  'errors.approvals.who_has_role_or_permissions':
    'alguien con el rol {roles} o con los permisos que indica ({count})',
  'errors.approvals.who_has_role': 'alguien con el rol {roles}',
  'errors.approvals.who_has_permissions': 'alguien con los permisos que indica ({count})',
  'errors.approvals.who_may': 'alguien con el permiso «{right}»',
  'errors.approvals.no_level_waiting': 'Ningún nivel de esta solicitud está en espera.',
  'errors.approvals.no_longer_waiting': 'Esta solicitud ya no espera una decisión.',
  'errors.approvals.nothing_approved_area': 'No se aprueba nada en el área «{area}».',
  'errors.approvals.say_why_being_turned_down': 'Diga por qué se rechaza.',
  'errors.approvals.someone_else_must_approve': 'Lo que usted pidió lo tiene que aprobar otra persona.',
  'errors.auth.account_signs_password_code_from':
    'Esta cuenta entra con una contraseña y un código de la aplicación de autenticación.',
  'errors.auth.assign_least_one_role': 'Asigne al menos un rol.',
  'errors.auth.authorization_failed': 'La aprobación falló. Revise el PIN o la contraseña.',
  'errors.auth.branch_code_name_required': 'Una sucursal necesita un código y un nombre.',
  'errors.auth.device_cannot_check_fingerprint_face':
    'Este dispositivo no puede comprobar la huella ni el rostro.',
  'errors.auth.fingerprint_face_check_did_not_pass': 'No se reconoció la huella o el rostro.',
  'errors.auth.full_name_required': 'Escriba el nombre completo de la persona.',
  'errors.auth.grant_beyond_your_own': 'No puede dar permisos que usted no tiene: {permissions}.',
  'errors.auth.holders_role_so_give_them_another':
    '{holders, plural, one {# persona tiene este rol, así que dele antes otro.} other {# personas tienen este rol, así que deles antes otro.}}',
  'errors.auth.incorrect_pin': 'PIN incorrecto.',
  'errors.auth.not_picture': 'Eso no es una imagen.',
  'errors.auth.last_super_admin':
    'Haga antes superadministrador a otra persona: sin ninguno, nadie podría nombrar a otro.',
  'errors.auth.only_super_admin_grant_super_admin':
    'Solo un superadministrador puede hacer superadministrador a alguien.',
  'errors.auth.organization_not_set_up': 'El negocio aún no está configurado.',
  'errors.auth.password_must_least_6_characters': 'Una contraseña debe tener al menos 6 caracteres.',
  'errors.auth.person_not_set_up_sign_device':
    'Esta persona no está configurada para entrar en este dispositivo.',
  'errors.auth.pin_must_4_8_digits': 'Un PIN debe tener de 4 a 8 dígitos.',
  'errors.auth.own_secret_under_account':
    'Cambie su propia contraseña o PIN en «Mi inicio de sesión», donde se le pide la actual.',
  'errors.auth.role_approves':
    'Este rol aprueba: {module}. Elija primero quién más lo hace en Configuración › Flujos de aprobación.',
  'errors.auth.too_many_tries': 'Tras varios intentos fallidos, el siguiente debe esperar {seconds} s.',
  'errors.two_step.password_first':
    'Primero defina una contraseña: con el inicio de sesión en dos pasos, un PIN solo ya no basta.',
  'errors.auth.pin_shared': 'Más de una persona tiene ese PIN. Apruebe con un usuario y una contraseña.',
  'errors.auth.pin_shared_sign_in':
    'Más de una persona tiene ese PIN. Elija antes su nombre, o entre con su contraseña.',
  'errors.auth.provide_pin_username_password': 'Escriba un PIN, o un usuario y una contraseña.',
  'errors.auth.role_beyond_your_own': 'El rol {role} tiene permisos que usted no tiene: {permissions}.',
  'errors.auth.role_code_already_exists': 'Ya hay un rol con ese nombre.',
  'errors.auth.role_name_comes_application_so_cannot':
    '{role_name} viene con el programa, así que no se puede eliminar.',
  'errors.auth.role_name_required': 'Un rol necesita un nombre.',
  'errors.auth.set_password_pin_new_user': 'Defina una contraseña o un PIN para una persona nueva.',
  'errors.auth.super_admin_role_cannot_modified': 'El rol de superadministrador no se puede cambiar.',
  'errors.auth.unknown_permissions': 'No existen estos permisos: {codes}.',
  'errors.auth.user_not_allowed_authorize_action': 'Esa persona no puede aprobar esto.',
  'errors.auth.username_already_taken': 'Ese usuario ya está en uso.',
  'errors.auth.username_required': 'Escriba un usuario.',
  'errors.auth.view_needs_open':
    'Para ver los registros de todos hace falta antes el permiso de abrirlos: {codes}.',
  'errors.auth.you_cannot_disable_your_own_account': 'No puede desactivar su propia cuenta.',
  'errors.auth.you_not_assigned_branch': 'Usted no está asignado a esa sucursal.',
  'errors.auth.only_branch_in_use': 'Es la única sucursal en uso. Abra antes otra.',
  'errors.auth.people_only_in_branch':
    'Estas personas solo trabajan en esta sucursal: {names}. Asígneles antes otra sucursal o desactive sus cuentas.',
  'errors.avatars.avatar_not_one_choices': 'Esa imagen no es una de las opciones.',
  'errors.avatars.choose_png_jpg_webp_gif_picture': 'Elija una imagen PNG, JPG, WebP o GIF.',
  'errors.avatars.only_somebody_who_manages_users_change':
    'Solo quien administra los usuarios puede cambiar la imagen de otra persona.',
  'errors.avatars.picture_larger_than_5_mb_choose': 'La imagen supera los 5 MB. Elija una más pequeña.',
  'errors.biometrics.fingerprint_face_sign_switched_off': 'El inicio con huella o rostro está desactivado.',
  'errors.biometrics.only_owner_somebody_who_manages_users':
    'Solo la propia persona, o alguien que administre los usuarios, puede quitar esto.',
  'errors.biometrics.password_not_right': 'Esa contraseña no es correcta.',
  'errors.biometrics.person_not_set_up_fingerprint_face':
    'Esta persona no tiene configurado el inicio con huella o rostro en este dispositivo.',
  'errors.two_step.code_not_right': 'Ese código no es correcto.',
  'errors.two_step.code_not_right_already_been_used': 'Ese código no es correcto, o ya se usó.',
  'errors.two_step.code_not_right_check_phones_clock':
    'Ese código no es correcto. Compruebe que la hora del teléfono lo es.',
  'errors.two_step.enter_six_digit_code_from_your':
    'Escriba el código de seis dígitos de su aplicación de autenticación.',
  'errors.two_step.start_setup_first': 'Empiece antes la configuración.',
  'errors.two_step.two_step_sign_already_turn_off':
    'La verificación en dos pasos ya está activa. Desactívela antes para configurarla otra vez.',
  'errors.custom_fields.add_least_one_choice': 'Agregue al menos una opción.',
  'errors.custom_fields.another_field_mod_label_already_stored':
    'Otro campo de {mod_label} ya está guardado como «{fieldKey}».',
  'errors.custom_fields.choice_o_label_listed_twice': 'La opción «{o_label}» aparece dos veces.',
  'errors.custom_fields.choose_allowed_file': 'Elija un archivo {allowed}.',
  'errors.custom_fields.choose_what_kind_field': 'Elija qué tipo de campo es.',
  'errors.custom_fields.custom_fields_arrived_shape_could_not':
    'No se pudieron leer los campos personalizados. Cierre el formulario y vuelva a intentarlo.',
  'errors.custom_fields.default_value_error': 'La respuesta predeterminada no encaja: {error}',
  'errors.custom_fields.every_choice_needs_label': 'Cada opción necesita un nombre.',
  'errors.custom_fields.field_cannot_move_another_kind_record':
    'Un campo no puede pasar a otro tipo de registro.',
  'errors.custom_fields.field_most_100_choices': 'Un campo puede tener como máximo 100 opciones.',
  'errors.custom_fields.file_could_not_read': 'No se pudo leer ese archivo.',
  'errors.custom_fields.file_empty': 'Ese archivo está vacío.',
  'errors.custom_fields.file_larger_than_limit_choose_smaller':
    'El archivo supera {limit}. Elija uno más pequeño.',
  'errors.custom_fields.file_most_max_custom_file_kb':
    'Un archivo puede tener como máximo {MAX_CUSTOM_FILE_KB}.',
  'errors.custom_fields.file_not_computer_stays_machine_added':
    'El archivo no está en este equipo. Se queda en el equipo donde se agregó.',
  'errors.custom_fields.file_not_really_extension_file': 'Eso no es de verdad un archivo {extension}.',
  'errors.custom_fields.files_type_unknown_cannot_accepted':
    'No se aceptan archivos de estos tipos: {unknown}.',
  'errors.custom_fields.give_field_label': 'Dé un nombre al campo.',
  'errors.custom_fields.keep_pattern_under_max_pattern_length':
    'El patrón debe tener menos de {MAX_PATTERN_LENGTH} caracteres.',
  'errors.custom_fields.limits_amounts_minor_units': 'Escriba los límites como importes de dinero.',
  'errors.custom_fields.limits_must_numbers': 'Los límites deben ser números.',
  'errors.custom_fields.limits_must_whole_numbers': 'Los límites deben ser números enteros.',
  'errors.custom_fields.limits_must_whole_numbers_min_more':
    'Los límites deben ser números enteros de {min} o más.',
  'errors.custom_fields.machine_name_cannot_change_once_records':
    'El nombre interno no se puede cambiar cuando ya hay registros con respuestas.',
  'errors.custom_fields.machine_name_starts_letter_uses_only':
    'El nombre interno empieza con una letra y solo tiene letras minúsculas, dígitos y guiones bajos.',
  'errors.custom_fields.n_answered_row_label_archive_instead':
    '{n, plural, one {# registro tiene} other {# registros tienen}} una respuesta en {row_label}. Es mejor archivarlo.',
  'errors.custom_fields.n_chosen_first_label_so_cannot':
    '{n, plural, one {# registro eligió} other {# registros eligieron}} «{first_label}», así que no se puede quitar.',
  'errors.custom_fields.one_those_fields_not_kind_record':
    'Uno de esos campos no es de este tipo de registro.',
  'errors.custom_fields.only_somebody_who_manages_mod_label':
    'Solo quien administra {mod_label} puede hacer esto.',
  'errors.custom_fields.pattern_not_valid_regular_expression':
    'El patrón no es una expresión regular válida.',
  'errors.custom_fields.record_no_identity_keep_answers_under':
    'Guarde antes el registro y rellene después sus campos personalizados.',
  'errors.custom_fields.records_answered_field_so_cannot_become':
    'Hay registros con respuestas en este campo, así que no puede pasar a ser del tipo {label}.',
  'errors.custom_fields.records_kind_key_cannot_custom_fields':
    'Los registros del tipo «{key}» no pueden tener campos personalizados.',
  'errors.custom_fields.role_cannot_see_field_cannot_change': 'Un rol que no ve un campo no puede cambiarlo.',
  'errors.custom_fields.shortest_answer_cannot_longer_than':
    'El mínimo de caracteres no puede ser mayor que el máximo.',
  'errors.custom_fields.smallest_value_cannot_above_largest':
    'El valor mínimo no puede ser mayor que el máximo.',
  'errors.custom_fields.there_already_field_called_clash_label': 'Ya hay un campo llamado {clash_label}.',
  'errors.custom_fields.there_already_field_called_samelabel':
    'Ya hay un campo llamado {sameLabel_label} en {mod_label}{archived, select, yes { (archivado)} other {}}.',
  'errors.custom_fields.there_no_custom_field_fieldkey_mod':
    'No hay ningún campo personalizado «{fieldKey}» en {mod_label}.',
  'errors.custom_fields.there_no_role_called_unknown': 'No hay ningún rol llamado {unknown}.',
  'errors.custom_fields.you_do_not_permission_change_custom':
    'Usted no tiene permiso para cambiar campos personalizados.',
  'errors.custom_fields.you_do_not_permission_change_def': 'Usted no tiene permiso para cambiar {def_label}.',
  'errors.custom_fields.you_do_not_permission_see_custom':
    'Usted no tiene permiso para ver campos personalizados.',
  'errors.custom_fields.you_do_not_permission_see_mod':
    'Usted no tiene permiso para ver los campos personalizados de {mod_label}.',
  'errors.answer.one_option': 'Elija una de las opciones',
  'errors.answer.yes_or_no': 'Elija sí o no',
  'errors.answer.unknown_kind': 'Este campo no se puede responder',
  'errors.answer.text': 'Escriba un texto',
  'errors.answer.email': 'Escriba un correo, como nombre@example.com',
  'errors.answer.phone': 'Escriba un teléfono: dígitos, espacios, + y paréntesis',
  'errors.answer.web_address': 'Escriba una dirección web, como https://example.com',
  'errors.answer.number': 'Escriba un número',
  'errors.answer.whole_number': 'Escriba un número entero',
  'errors.answer.amount': 'Escriba un importe de dinero',
  'errors.answer.too_large': 'Ese número es demasiado grande',
  'errors.answer.date': 'Escriba una fecha',
  'errors.answer.time': 'Escriba una hora, como 14:30',
  'errors.answer.date_and_time': 'Escriba una fecha y una hora',
  'errors.answer.options': 'Elija entre las opciones',
  'errors.answer.file': 'Elija un archivo',
  'errors.answer.format': 'No tiene el formato esperado',
  'errors.answer.too_short': 'Use al menos {count, plural, one {# carácter} other {# caracteres}}',
  'errors.answer.too_long': 'Use como máximo {count, plural, one {# carácter} other {# caracteres}}',
  'errors.answer.decimals': 'Use como máximo {count, plural, one {# decimal} other {# decimales}}',
  'errors.answer.least': 'Debe ser {limit} como mínimo',
  'errors.answer.most': 'Debe ser {limit} como máximo',
  'errors.answer.choose_least': 'Elija al menos {limit}',
  'errors.answer.choose_most': 'Elija como máximo {limit}',
  'errors.answer.file_type': 'Elija un archivo {types}',
  'errors.answer.file_size': 'El archivo supera {size}',
  'errors.answer.required': 'Este dato es obligatorio',
  'errors.answer.must_tick': 'Hay que marcar esto',
  'errors.custom_fields.fill_in': 'Rellene antes de guardar: {fields}',
  'errors.custom_fields.answer_refused': '{field}: {answer_problem}',
  'errors.custom_fields.answer_refused_and_more': '{field}: {answer_problem} (y {count} más)',
  'errors.import.price_rule_twice':
    'Use uno solo: markup, margin, markup_amount o margin_amount, no {columns}.',
  'errors.import.unknown_location':
    'No hay ninguna tienda ni almacén con el nombre «{value}». Use un nombre o código de Configuración › Sucursales, o deje la columna vacía.',
  'errors.catalog.margin_too_high': 'Un margen debe ser menor que 100%.',
  'errors.catalog.barcode_barcode_already_used_another': '{name} ya tiene el código de barras {barcode}.',
  'errors.catalog.batch_number_required': 'Un lote necesita un número.',
  'errors.catalog.brand_name_required': 'Una marca necesita un nombre.',
  'errors.catalog.category_name_required': 'Una categoría necesita un nombre.',
  'errors.catalog.each_component_needs_quantity_greater':
    'Cada componente necesita una cantidad mayor que cero.',
  'errors.catalog.minimum_price_cannot_exceed_selling_price':
    'El precio mínimo no puede superar el precio de venta.',
  'errors.catalog.name_required': 'Un producto nuevo necesita un nombre.',
  'errors.catalog.prices_cannot_negative': 'Los precios no pueden ser negativos.',
  'errors.catalog.product_already_exists_enable_update':
    'Este producto ya existe. Permita que la importación modifique los productos existentes para cambiarlo.',
  'errors.catalog.product_deleted': 'Este producto se eliminó entretanto, así que no se puede modificar.',
  'errors.catalog.product_name_required': 'Un producto necesita un nombre.',
  'errors.catalog.product_no_longer_exists': 'Ese producto ya no existe.',
  'errors.catalog.quantity_cannot_negative': 'Una cantidad no puede ser negativa.',
  'errors.catalog.sku_sku_already_used_another_product': 'El código {sku} ya lo usa otro producto.',
  'errors.catalog.something_cannot_made_out_itself': 'Nada puede estar hecho de sí mismo.',
  'errors.catalog.component_has_variants':
    '{name} tiene variantes y aquí no se indica cuál tomar. Elija un producto sin variantes.',
  'errors.catalog.component_of_set':
    '{name} forma parte de {set}, que entonces ya no se podría vender. Quítelo de ahí primero.',
  'errors.catalog.still_in_stock':
    'Todavía hay existencias de {name}. Déjelas en 0 primero, para que su valor salga también de las cuentas.',
  'errors.catalog.stock_in_other_unit':
    'Hay existencias de {name}, y 1 {unit} contiene otra cantidad. Déjelas en 0 antes de contarlo en esa unidad.',
  'errors.catalog.component_is_set': '{name} ya está hecho de otros productos. Añada esos en su lugar.',
  'errors.catalog.ingredient_of_option':
    'La opción «{option}» consume {name} y entonces no podría indicar qué pieza tomar. Quítelo de ahí primero.',
  'errors.catalog.there_already_brand_called_input_name': 'Ya hay una marca llamada {input_name}.',
  'errors.catalog.there_already_unit_called_input_name': 'Ya hay una unidad llamada {input_name}.',
  'errors.catalog.two_these_made_out_each_other': 'Dos de estos están hechos el uno del otro.',
  'errors.catalog.unit_name_required': 'Una unidad necesita un nombre.',
  'errors.catalog.variant_name_required': 'Una variante necesita un nombre.',
  'errors.catalog.variant_sku_sku_already_exists': 'Ya existe una variante con el código {sku}.',
  'errors.import.ambiguous_name':
    'Más de un producto se llama «{name}». Indique su código o código de barras.',
  'errors.import.bad_change': '«{value}» no es un cambio de precio.',
  'errors.import.check_gone': 'Esa comprobación terminó. Elija el archivo otra vez.',
  'errors.import.check_incomplete':
    'El archivo no se comprobó hasta el final, así que no se importó nada. Elija el archivo otra vez.',
  'errors.import.duplicate_in_file': '{column} «{value}» ya está en la fila {row}.',
  'errors.import.name_twice':
    '«{name}» está también en la fila {row}. Escriba en los nombres lo que los distingue, como la talla, o póngalo todo en una fila.',
  'errors.import.no_identifier':
    'Esta fila no tiene código, código de barras ni nombre para encontrar el producto.',
  'errors.import.not_a_number': '{column}: «{value}» no es un número.',
  'errors.import.not_yes_no': '{column}: «{value}» no es sí ni no.',
  'errors.import.unknown_pack':
    '¿Cuántas piezas hay en un «{unit}»? Escriba la cantidad y el coste por pieza, o añada la unidad al producto.',
  'errors.import.price_of_pack':
    'El código de barras {barcode} es de un paquete de {count}. Indique los precios de una unidad, con su propio código.',
  'errors.import.several_barcodes':
    '«{value}» son varios códigos de barras. Deje uno aquí y agregue los demás después al producto.',
  'errors.import.two_columns':
    'Las columnas «{first}» y «{second}» dan ambas {column}, y difieren. Elimine o cambie de nombre una de ellas en la hoja de cálculo, o ponga una lista debajo de la otra, y elija el archivo de nuevo.',
  'errors.import.lost_digits':
    '{column}: una hoja de cálculo ha puesto ceros en lugar de las últimas cifras de «{value}». Tome de nuevo la columna del archivo original, y dele antes formato de texto.',
  'errors.import.code_of_other':
    '{code} es aquí el código de {known}, no de {name}. Puede ser el del proveedor. Corríjalo, o descarte esa columna más abajo.',
  'errors.import.product_twice': '{name} está dos veces en el archivo.',
  'errors.import.code_as_date':
    '{column}: la hoja de cálculo ha convertido el código en la fecha «{value}». Dé allí a esa columna el formato de texto, escriba el código de nuevo y guarde el archivo.',
  'errors.import.too_many_cells':
    'La fila {row} tiene más valores que encabezados, así que acabarían en columnas equivocadas. Corríjala en una hoja de cálculo y guarde el archivo otra vez.',
  'errors.import.unsure_letters':
    'No se han podido leer con seguridad las letras de este archivo. Guárdelo en la hoja de cálculo como «CSV UTF-8» y elíjalo otra vez.',
  'errors.import.formula_error':
    '{column}: una fórmula de la hoja de cálculo ha fallado y ha dejado «{value}». Corríjala allí y guarde el archivo otra vez.',
  'errors.import.lost_letters':
    '{column}: «{value}» ha perdido sus letras. Guarde el archivo en la hoja de cálculo como «CSV UTF-8» y elíjalo otra vez.',
  'errors.import.shortened_number':
    '{column}: la hoja de cálculo ha abreviado «{value}». Muestre allí esa columna como números enteros y guarde el archivo otra vez.',
  'errors.import.too_many_rows': 'Un archivo puede tener como máximo {max} filas.',
  'errors.import.workbook':
    'Este es un libro de cálculo. Guárdelo como archivo CSV en su hoja de cálculo y elija ese archivo.',
  'errors.import.unknown_supplier':
    'No hay ningún proveedor llamado «{value}». Añádalo antes, o descarte esa columna más abajo.',
  'errors.import.unknown_tax_rate':
    'No hay ninguna tasa de impuesto «{value}». Añádala en Configuración › Pagos e impuestos, o escriba en el archivo el porcentaje de una que ya tenga.',
  'errors.modifiers.add_least_one_option_group': 'Agregue al menos una opción al grupo.',
  'errors.modifiers.give_group_name': 'Dé un nombre al grupo.',
  'errors.modifiers.ingredient_o_name_not_catalogue': 'El ingrediente de {o_name} no está en el catálogo.',
  'errors.modifiers.ingredient_has_serials':
    '{name} se vende por número de serie, así que una opción no puede consumirlo. Véndalo solo o en un paquete.',
  'errors.modifiers.o_name_group_twice': '{o_name} está dos veces en el grupo.',
  'errors.modifiers.only_max_select_ticked_start':
    'Solo {max_select} pueden estar marcadas desde el principio.',
  'errors.modifiers.price_o_name_not_valid': 'El precio de {o_name} no es válido.',
  'errors.modifiers.product_name_m_name_no_longer': '{product_name}: {m_name} ya no se ofrece.',
  'errors.modifiers.product_name_m_name_not_offered': '{product_name}: {m_name} no se ofrece con él.',
  'errors.modifiers.product_name_problem': '{product_name}: {problem}',
  'errors.modifiers.say_how_much_ingredient_o_name': 'Diga cuánto ingrediente lleva {o_name}.',
  'errors.promotions.another_live_promotion_already_uses': 'Otra promoción vigente ya usa este código.',
  'errors.promotions.buy_x_get_y_needs_both':
    '«Compre X, lleve Y» necesita cuántos se compran y cuántos van gratis.',
  'errors.promotions.coupon_code_required': 'Un cupón necesita un código.',
  'errors.promotions.days_numbered_1_monday_7_sunday': 'Los días se numeran del 1 (lunes) al 7 (domingo).',
  'errors.promotions.end_time_like_19_00': 'Escriba la hora final como 19:00.',
  'errors.promotions.percentage_cannot_exceed_100': 'Un porcentaje no puede superar 100.',
  'errors.promotions.promotion_name_required': 'Una promoción necesita un nombre.',
  'errors.promotions.start_time_like_17_00': 'Escriba la hora de inicio como 17:00.',
  'errors.promotions.value_cannot_negative': 'Un valor no puede ser negativo.',
  'errors.units.not_for_product': '{product} no se cuenta en esa unidad. Agréguela antes en Conversiones.',
  'errors.units.same_as_stock': '{unit} ya es la unidad en que se guarda {product}.',
  'errors.units.bad_factor': 'Diga cuántos {stock} hay en 1 {unit}: un número mayor que cero.',
  'errors.units.twice': '{unit} aparece dos veces en {product}.',
  'errors.units.needs_decimals':
    'La unidad {stock} tiene que admitir fracciones (como 0.5) para poder usar {unit}, porque 1 {unit} no es un número entero de {stock}.',
  'errors.units.no_stock_unit':
    'Dé antes su propia unidad a {product}; las conversiones se cuentan desde ella.',
  'errors.inventory.warehouses_hold_stock':
    'Todavía hay existencias en {places}. Páselas al almacén principal de cada sucursal antes de desactivar los almacenes.',
  'errors.inventory.warehouses_in_transit':
    'Todavía hay mercancía en camino entre almacenes ({count}). Recíbala antes de desactivar los almacenes.',
  'errors.inventory.add_least_one_item': 'Agregue al menos un artículo.',
  'errors.inventory.approver_not_active_user': 'Quien aprueba no es un usuario activo.',
  'errors.inventory.bin_code_required': 'Una ubicación necesita un código.',
  'errors.inventory.count_already_being_applied': 'Este conteo ya se está aplicando.',
  'errors.inventory.count_already_completed': 'Este conteo ya está terminado.',
  'errors.inventory.before_count':
    'Todavía no se ha registrado nada. Inténtelo de nuevo cuando sepa si esta mercancía llegó o salió antes del conteo.',
  'errors.inventory.moved_by_hand':
    'Todavía no se ha registrado nada. Inténtelo de nuevo cuando sepa si esta mercancía ya se añadió o se descontó a mano.',
  'errors.inventory.count_being_applied_right_now': 'Este conteo se está aplicando en este momento.',
  'errors.inventory.count_moves_more_stock_value_than':
    'Este conteo cambia más valor de existencias del que se permite sin aprobación.',
  'errors.inventory.count_needs_approval': 'Este conteo tiene que aprobarse antes de aplicarse.',
  'errors.inventory.count_no_longer_open': 'Este conteo ya no está abierto.',
  'errors.inventory.count_not_running': 'Este conteo no se está aplicando.',
  'errors.inventory.movement_quantity_must_non_zero_number':
    'Un movimiento necesita una cantidad distinta de cero.',
  'errors.inventory.no_change_quantity': 'Eso no cambia la cantidad.',
  'errors.inventory.not_kept_in_stock': '{name} no lleva control de existencias, así que no se puede añadir.',
  'errors.inventory.no_warehouse_configured': 'Esta sucursal no tiene ningún almacén configurado.',
  'errors.inventory.not_enough_stock_p_name_available':
    'No hay suficientes existencias de {p_name}: {before} disponibles.',
  'errors.inventory.not_enough_stock_selected_batch': 'No hay suficientes existencias en el lote elegido.',
  'errors.inventory.not_enough_stock_selected_bin': 'No hay suficientes existencias en la ubicación elegida.',
  'errors.inventory.nothing_been_counted_yet_enter_least':
    'Aún no se ha contado nada. Escriba al menos una cantidad.',
  'errors.inventory.only_draft_transfers_edited': 'Solo se pueden editar los traspasos en borrador.',
  'errors.inventory.quantities_must_positive': 'Las cantidades deben ser mayores que cero.',
  'errors.inventory.source_destination_warehouses_must_differ': 'Elija dos almacenes distintos.',
  'errors.inventory.transfer_already_been_dispatched': 'Este traspaso ya se envió.',
  'errors.inventory.transfer_must_dispatched_before_received':
    'Un traspaso tiene que enviarse antes de recibirse.',
  'errors.inventory.user_not_allowed_approve_stock': 'Esa persona no puede aprobar cambios de existencias.',
  'errors.inventory.write_off_adds_stock':
    'Dar de baja quita existencias. {quantity} es más que los {available} que hay.',
  'errors.inventory.warehouse_code_name_required': 'Un almacén necesita un código y un nombre.',
  'errors.serials.enter_least_one_serial_number': 'Escriba al menos un número de serie.',
  'errors.serials.input_name_sold_serial_number_choose':
    '{input_name} se vende por número de serie. Elija {quantity}.',
  'errors.serials.input_name_tracked_serial_number_quantity':
    '{input_name} se lleva por número de serie: {quantity} recibidos, {length} escritos.',
  'errors.serials.only_onshelf_product_name_shelf_known':
    'En el estante solo hay {onShelf} de {product_name}, y {known} ya se conocen, así que se pueden agregar {count} más.',
  'errors.serials.product_name_not_tracked_serial_number': '{product_name} no se lleva por número de serie.',
  'errors.serials.s_already_record_product': '{s} ya está registrado para este producto.',
  'errors.serials.s_list_twice': '{s} está dos veces en la lista.',
  'errors.serials.same_serial_input_name_twice':
    'El mismo número de serie de {input_name} está elegido dos veces.',
  'errors.serials.serial_already_been_sold': '{serial} ya se vendió.',
  'errors.serials.of_other_variant': '{serial} pertenece a otra variante, no a {input_name}.',
  'errors.serials.not_here': '{serial} no está en existencias allí.',
  'errors.serials.more_than_pieces': 'Elija como máximo {quantity} números de serie: no salen más piezas.',
  'errors.serials.serial_not_record_input_name': '{serial} no está registrado para {input_name}.',
  'errors.stock_issues.batch_name_not_store_being_issued':
    'Ese lote de {it_name} no está en el depósito del que sale.',
  'errors.stock_issues.choose_department_warehouse_stock':
    'Elija el departamento o el almacén al que va la mercancía.',
  'errors.stock_issues.choose_selling_point_stock_going': 'Elija el punto de venta al que va la mercancía.',
  'errors.stock_issues.choose_which_p_name_wanted': 'Elija qué variante de {p_name} quiere.',
  'errors.stock_issues.from_name_purpose_word_not_store':
    '{from_name} es {purpose, select, selling {un punto de venta} other {un lugar de elaboración}}, no un depósito.',
  'errors.stock_issues.hand_over_least_one_item_cancel':
    'Entregue al menos un artículo, o cancele la salida.',
  'errors.stock_issues.issue_already_been_handed_over_closed': 'Esta salida ya se entregó o se cerró.',
  'errors.stock_issues.issue_approved_before_store_hands':
    'Una salida tiene que aprobarse antes de que el depósito la entregue.',
  'errors.stock_issues.more_name_than_asked_cannot_handed':
    'No se puede entregar más {it_name} de lo que se pidió.',
  'errors.stock_issues.more_name_than_handed_over_cannot':
    'No se puede recibir más {it_name} de lo que se entregó.',
  'errors.stock_issues.name_purpose_word_stock_value_goes':
    '{wanted, select, selling {La mercancía para vender va a un punto de venta, y {to_name} no lo es.} other {La mercancía para usar va a un lugar de elaboración, y {to_name} no lo es.}}',
  'errors.stock_issues.only_issue_nobody_approved_handed_over':
    'Solo se puede cambiar una salida que nadie aprobó ni entregó.',
  'errors.stock_issues.only_issue_not_been_handed_over':
    'Solo se puede detener una salida que no se ha entregado.',
  'errors.stock_issues.only_issue_waiting_approval_approved':
    'Solo se puede aprobar una salida que espera aprobación.',
  'errors.stock_issues.only_left_name_come_back_what':
    'De lo entregado de {it_name} solo se pueden devolver {left}.',
  'errors.stock_issues.only_person_who_asked_approver_cancel':
    'Solo puede cancelarla quien la pidió, o alguien que aprueba.',
  'errors.stock_issues.only_person_who_asked_approver_change':
    'Solo puede cambiarla quien la pidió, o alguien que aprueba.',
  'errors.stock_issues.only_stock_arrived_been_issued_use':
    'Solo se puede devolver la mercancía que ya llegó.',
  'errors.stock_issues.only_stock_way_warehouse_signed':
    'Solo se puede firmar la mercancía en camino a un almacén.',
  'errors.stock_issues.p_name_not_kept_stock_so':
    '{p_name} no lleva control de existencias, así que no se puede entregar.',
  'errors.stock_issues.quantities_handed_over_cannot_less_than':
    'Una cantidad entregada no puede ser menor que cero.',
  'errors.stock_issues.quantities_must_more_than_nothing': 'Las cantidades deben ser mayores que cero.',
  'errors.stock_issues.quantities_received_cannot_less_than':
    'Una cantidad recibida no puede ser menor que cero.',
  'errors.stock_issues.quantities_returned_cannot_less_than':
    'Una cantidad devuelta no puede ser menor que cero.',
  'errors.stock_issues.say_how_much_something_coming_back': 'Diga cuánto se devuelve de algo.',
  'errors.stock_issues.say_why_being_cancelled': 'Diga por qué se cancela.',
  'errors.stock_issues.somebody_other_than_person_who_asked':
    'La tiene que aprobar otra persona, no quien la pidió.',
  'errors.stock_issues.stock_go_somewhere_other_than_store':
    'La mercancía tiene que ir a un lugar distinto del depósito del que sale.',
  'errors.stock_issues.stock_issuing_switched_off_manager_turn':
    'Las salidas de almacén están desactivadas. Un administrador puede activarlas en Configuración.',
  'errors.stock_issues.stock_left_store_brought_back_return':
    'La mercancía ya salió del depósito. Vuelve con una devolución.',
  'errors.stock_issues.you_not_allowed_see_stock_issues': 'Usted no puede ver las salidas de almacén.',
  'errors.stock_issues.you_not_allowed_what': 'Usted no puede hacer esto ({permission}).',
  'errors.warehouse.add_least_one_line_pick': 'Agregue al menos una línea por preparar.',
  'errors.warehouse.bin_b_code_no_longer_use': 'La ubicación {b_code} ya no se usa.',
  'errors.warehouse.bin_belongs_different_warehouse': 'Esa ubicación es de otro almacén.',
  'errors.warehouse.bin_from_code_holds_only_available': 'En la ubicación {from_code} solo hay {available}.',
  'errors.warehouse.bin_holds_only_available': 'En la ubicación solo hay {available}.',
  'errors.warehouse.choose_bin_line_picked_from': 'Elija la ubicación de la que se toma la línea.',
  'errors.warehouse.choose_different_destination_bin': 'Elija otra ubicación de destino.',
  'errors.warehouse.only_free_unit_s_free_pick': 'Solo {free} están libres para preparar.',
  'errors.warehouse.only_quantity_left_pick_line': 'En esta línea solo quedan {quantity} por preparar.',
  'errors.warehouse.only_unassigned_unit_s_waiting_put': 'Solo {unassigned} esperan ser ubicados.',
  'errors.warehouse.only_unstarted_pick_list_edited':
    'Solo se puede editar una lista de preparación que nadie empezó.',
  'errors.warehouse.pick_list_no_longer_being_picked': 'Esta lista de preparación ya no se está preparando.',
  'errors.warehouse.picked_quantity_must_greater_than_zero': 'La cantidad preparada debe ser mayor que cero.',
  'errors.warehouse.pl_status_pick_list_cannot_marked':
    'Una lista de preparación {pl_status, select, open {abierta} picking {en preparación} picked {preparada} packed {embalada} dispatched {enviada} other {cancelada}} no se puede marcar como {status, select, packed {embalada} dispatched {enviada} other {cancelada}}.',
  'errors.warehouse.put_away_quantity_must_greater_than': 'La cantidad ubicada debe ser mayor que cero.',
  'errors.warehouse.not_sold_with': 'La venta {receipt} no sacó nada de esta mercancía de este almacén.',
  'errors.warehouse.sale_undone':
    'Esta mercancía ya no está vendida, o la envía otro equipo. Cancele esta lista y volverá a sus ubicaciones.',
  'errors.warehouse.quantities_must_greater_than_zero': 'Las cantidades deben ser mayores que cero.',
  'errors.invoices.not_allowed_convert': 'Usted no puede convertir cotizaciones en ventas',
  'errors.customer_groups.group_needs_name': 'Un grupo necesita un nombre.',
  'errors.customer_groups.group_price_cannot_negative': 'Un precio de grupo no puede ser negativo.',
  'errors.customer_groups.there_already_group_called_name': 'Ya hay un grupo llamado {name}.',
  'errors.customers.customer_does_not_enough_points': 'El cliente no tiene suficientes puntos.',
  'errors.customers.customer_group_no_longer_exists': 'Ese grupo de clientes ya no existe.',
  'errors.customers.terms_need_approval':
    'Un supervisor debe aprobar el grupo, el nivel, el límite de crédito y los días para pagar de un cliente.',
  'errors.customers.customer_name_required': 'Un cliente necesita un nombre.',
  'errors.customers.customer_still_owes_balance_cannot':
    'Este cliente todavía debe un saldo y no se puede eliminar.',
  'errors.customers.email_address_not_valid': 'Ese correo no es válido.',
  'errors.customers.phone_number_already_belongs_dup_name': 'Ese número de teléfono ya es de {dup_name}.',
  'errors.customers.import_value_too_long': 'La columna «{field}» tiene más de {max} caracteres.',
  'errors.customers.walk_in_has_no_points': 'El cliente de mostrador no puede acumular puntos.',
  'errors.customers.walk_customer_cannot_deleted': 'El cliente de mostrador no se puede eliminar.',
  'errors.giftcards.batch_choose_group': 'Elija el grupo al que van las tarjetas.',
  'errors.giftcards.batch_code_clash':
    'No se pudieron crear los códigos sin repetir alguno. Vuelva a intentarlo.',
  'errors.giftcards.batch_count_required': 'Escriba cuántas tarjetas se crean.',
  'errors.giftcards.batch_no_customers': 'No hay clientes a quienes dar una tarjeta.',
  'errors.giftcards.batch_too_many': 'Cree como máximo {max} tarjetas a la vez.',
  'errors.giftcards.card_already_cancelled': 'Esta tarjeta ya estaba cancelada.',
  'errors.giftcards.needs_money_or_approval':
    'Ingrese el dinero en su cajón o pida a un supervisor que apruebe la tarjeta.',
  'errors.giftcards.card_been_cancelled': 'Esta tarjeta está cancelada.',
  'errors.giftcards.card_belongs_owner_name_select_them':
    'Esta tarjeta es de {owner_name}. Elíjalo como cliente para usarla.',
  'errors.giftcards.card_nothing_left': 'En esta tarjeta no queda nada.',
  'errors.giftcards.card_only_balance_left': 'En esta tarjeta solo quedan {balance}.',
  'errors.giftcards.card_only_group_name_select_member':
    'Esta tarjeta es solo para {group_name}. Elija a un miembro del grupo para usarla.',
  'errors.giftcards.card_payment_something': 'Escriba cuánto se toma de la tarjeta.',
  'errors.giftcards.card_worth_something': 'Escriba cuánto vale la tarjeta.',
  'errors.giftcards.enter_what_being_added_card': 'Escriba cuánto se agrega a la tarjeta.',
  'errors.giftcards.give_card_one_customer_one_group': 'Dé la tarjeta a un cliente o a un grupo, no a ambos.',
  'errors.giftcards.no_gift_card_voucher_code': 'No hay ninguna tarjeta de regalo ni vale con ese código.',
  'errors.giftcards.pay_back_otherwise':
    'La tarjeta que pagó esta venta está cancelada o vencida. Registre una devolución y elija otra forma de devolver el dinero.',
  'errors.giftcards.say_why_card_being_cancelled': 'Diga por qué se cancela la tarjeta.',
  'errors.giftcards.there_already_card_code_code': 'Ya hay una tarjeta con el código {code}.',
  'errors.giftcards.value_expired_expires':
    '{kind, select, voucher {Este vale} other {Esta tarjeta de regalo}} venció el {expires_at}.',
  'errors.giftcards.walk_in_cannot_hold_card':
    'Elija un cliente registrado. El cliente de mostrador no puede tener una tarjeta.',
  'errors.giftcards.voucher_issued_one_value_not_topped':
    'Un vale se emite con un solo valor y no se puede recargar.',
  'errors.invoices.add_least_one_item_quote': 'Agregue al menos un artículo a la cotización.',
  'errors.invoices.became_sale_void_instead':
    'La cotización {invoice_no} pasó a ser la venta {receipt_no}. Anule esa venta.',
  'errors.invoices.cancelled_quote_cannot_sent': 'Una cotización cancelada no se puede enviar.',
  'errors.invoices.choose_named_customer_quote_not_walk':
    'Elija un cliente registrado. Una cotización no es para el cliente de mostrador.',
  'errors.invoices.customer_name_no_email_address_send':
    '{customer_name} no tiene un correo al que enviarla.',
  'errors.invoices.expiry_date_cannot_before_invoice_date':
    'Una cotización no puede vencer antes del día en que se emite.',
  'errors.invoices.give_reason_cancelling_quote': 'Dé un motivo para cancelar la cotización.',
  'errors.invoices.invoice_invoice_no_already_become_sale':
    'La cotización {invoice_no} ya se convirtió en una venta.',
  'errors.invoices.invoice_invoice_no_already_cancelled': 'La cotización {invoice_no} ya estaba cancelada.',
  'errors.invoices.invoice_invoice_no_cancelled': 'La cotización {invoice_no} se canceló.',
  'errors.invoices.invoice_invoice_no_expired_valid_until':
    'La cotización {invoice_no} venció el {valid_until}.',
  'errors.invoices.laid_by':
    'La cotización {invoice_no} está en el apartado {reference}. Termínelo en la caja.',
  'errors.invoices.invoice_invoice_no_no_longer_changed':
    'La cotización {invoice_no} ya no se puede cambiar.',
  'errors.invoices.quote_already_become_sale': 'Esta cotización ya se convirtió en una venta.',
  'errors.invoices.sale_voided_so_cannot_fulfil_quote':
    'Esa venta se anuló, así que no puede cumplir la cotización.',
  'errors.privacy.say_why_record_usually_asked_forgotten':
    'Diga por qué, para el registro. Normalmente: pidió que se le olvidara.',
  'errors.privacy.open_debt': 'El cliente debe dinero en su cuenta',
  'errors.privacy.open_credit': 'La tienda le debe saldo a favor',
  'errors.privacy.open_lay_by': 'El cliente tiene mercancía apartada',
  'errors.privacy.open_consignment': 'El cliente tiene mercancía de la tienda en consignación',
  'errors.privacy.open_work': 'Hay trabajos sin terminar para este cliente: {numbers}',
  'errors.privacy.settle_first_open': 'Resuelva antes esto: {open}.',
  'errors.privacy.walk_customer_not_person':
    'El cliente de mostrador no es una persona, así que no hay datos suyos.',
  'errors.receivables.account_cannot_pay_account':
    'Una cuenta a crédito no se paga a crédito. Elija efectivo, tarjeta o transferencia.',
  'errors.receivables.card_cannot_pay_account':
    'Una tarjeta de regalo o un vale no sirven para pagar una cuenta a crédito.',
  'errors.receivables.covered_by_cheque': '{name} ya entregó un cheque por todo lo que debe.',
  'errors.receivables.credit_not_allowed': 'La venta a crédito está desactivada.',
  'errors.receivables.email_off':
    'El correo no está configurado. Actívelo en Configuración › Notificaciones.',
  'errors.receivables.more_than_owed': '{name} solo debe {balance}.',
  'errors.receivables.no_email': '{name} no tiene correo.',
  'errors.receivables.no_phone': '{name} no tiene teléfono.',
  'errors.receivables.nothing_owed': '{name} no debe nada.',
  'errors.receivables.opted_out': '{name} pidió no recibir recordatorios.',
  'errors.receivables.payment_already_voided': 'Ese pago ya se anuló.',
  'errors.receivables.payment_missing': 'No se encontró ese pago.',
  'errors.receivables.sale_not_owing': 'De esa venta no se debe nada.',
  'errors.receivables.sms_off': 'Los SMS no están configurados. Actívelos en Configuración › Notificaciones.',
  'errors.receivables.void_has_payments':
    'Esta venta tiene pagos registrados, así que no se puede anular. Use una devolución.',
  'errors.accounting.account_cannot_sit_under_itself_under':
    'Una cuenta no puede estar dentro de sí misma ni de una de sus subcuentas.',
  'errors.accounting.account_code_already_exists': 'Ya existe una cuenta con el código {code}.',
  'errors.accounting.account_name_children_sub_accounts_under':
    '{account_name} tiene {children, plural, one {# subcuenta. Muévala o quítela antes.} other {# subcuentas. Muévalas o quítelas antes.}}',
  'errors.accounting.account_name_used_application_itself':
    '{account_name} la usa el propio programa, así que no se puede quitar.',
  'errors.accounting.account_name_used_entries_posted_so':
    '{account_name} tiene {used, plural, one {# asiento contabilizado} other {# asientos contabilizados}}, así que no se puede quitar.',
  'errors.accounting.account_name_where_something_being_posted':
    'En {account_name} se contabiliza algo. Elija antes otra cuenta para ello.',
  'errors.accounting.account_needs_code': 'Una cuenta necesita un código.',
  'errors.accounting.account_needs_name': 'Una cuenta necesita un nombre.',
  'errors.accounting.before_name_used_application_itself_so':
    '{before_name} la usa el propio programa, así que su código y su tipo no pueden cambiar.',
  'errors.accounting.journal_entry_not_balanced_debits_debits':
    'El asiento no cuadra: debe {debits}, haber {credits}.',
  'errors.accounting.journal_no_lines': 'Un asiento necesita al menos una línea con importe.',
  'errors.accounting.memo_required': 'Diga para qué es el asiento.',
  'errors.accounting.parent_name_holds_parent_type_accounts':
    '{parent_name} solo puede tener debajo cuentas de {parent_type, select, asset {activo} liability {pasivo} equity {patrimonio} income {ingresos} other {gastos}}.',
  'errors.accounting.role_not_something_application_posts':
    '«{role}» no es algo que el programa contabilice.',
  'errors.accounting.sub_accounts_different_type_so_account':
    'Sus subcuentas son de otro tipo, así que esta cuenta tiene que conservar el suyo.',
  'errors.accounting.there_no_account_code': 'No hay ninguna cuenta con el código {code}.',
  'errors.accounting.unknown_account_code':
    'No hay ninguna cuenta con el código {code} en la que contabilizar.',
  'errors.cash.amount_must_greater_than_zero': 'El importe debe ser mayor que cero.',
  'errors.cash.cash_difference_exceeds_allowed_limit':
    'La diferencia de efectivo supera el límite permitido. Un supervisor tiene que aprobarla.',
  'errors.cash.correction_needs_approval':
    'Un supervisor tiene que aprobar la corrección del fondo de caja o del recuento.',
  'errors.cash.place_changed':
    'Esa caja, o el efectivo movido a mano, ha cambiado desde entonces. Elija de nuevo de dónde salió o adónde fue este efectivo.',
  'errors.cash.say_whose_drawer': 'Indique de quién es la caja de este efectivo.',
  'errors.cash.open_shift_before_recording_cash': 'Abra un turno antes de registrar efectivo.',
  'errors.cash.opening_float_cannot_negative': 'El fondo de caja inicial no puede ser negativo.',
  'errors.cash.reason_required': 'Dé un motivo.',
  'errors.cash.shift_already_closed': 'Este turno ya está cerrado.',
  'errors.cash.you_already_open_shift': 'Usted ya tiene un turno abierto.',
  'errors.cash.you_only_close_your_own_shift': 'Solo puede cerrar su propio turno.',
  'errors.notifications_handlers.device_cannot_store_password_safely_so':
    'Este dispositivo no puede guardar una contraseña de forma segura, así que no se guardó.',
  'errors.notifications_handlers.report_does_not_exist': 'Ese informe no existe.',
  'errors.push.no_token': 'Este dispositivo no dio lo que necesitan las notificaciones.',
  'errors.report_schedules.choose_account':
    'Elija el cliente o proveedor cuyo estado de cuenta se va a enviar.',
  'errors.report_schedules.schedule_never_comes_round':
    'Esta programación no llega nunca. Elija al menos un día.',
  'errors.report_schedules.schedule_no_longer_exists': 'Esa programación ya no existe.',
  'errors.report_schedules.send_time_not_valid_time': 'La hora de envío no es válida.',
  'errors.support.describe_what_happened_so_somebody_act':
    'Describa lo que pasó, para que alguien pueda resolverlo.',
  'errors.support.request_already_closed': 'Esta solicitud ya está cerrada.',
  'errors.support.say_few_words_what_problem': 'Diga en pocas palabras cuál es el problema.',
  'errors.webhooks.address_must_start_https': 'La dirección debe empezar con https://.',
  'errors.webhooks.choose_least_one_thing_announce': 'Elija al menos un suceso que enviar.',
  'errors.webhooks.paused': 'Este webhook está en pausa. Reanúdelo para enviar una prueba.',
  'errors.webhooks.not_web_address': 'Eso no es una dirección web.',
  'errors.trade.work_changed':
    '{ref} cambió desde que se abrió en la caja. Ábralo otra vez para cobrar lo que se debe ahora',
  'errors.trade.owed_changed':
    'Lo que se debe de {ref} cambió de {before} a {owed} desde que se abrió en la caja. Compruebe si entretanto se pagó un anticipo',
  'errors.trade.work_not_here': '{ref} aún no ha llegado a este equipo. Anule el anticipo donde se cobró',
  'errors.trade.nothing_owing': 'No se debe nada de {ref}',
  'errors.trade.deposit_more_than_owing': 'El anticipo es mayor que lo que aún se debe de {ref}',
  'errors.trade.deposit_more_than_total':
    'El anticipo es mayor que el total de {ref}. Abra {ref} y anule el anticipo para devolverlo; después, cobre.',
  'errors.trade.deposit_already_used': 'El anticipo de {ref} ya se descontó de su saldo. Anule esa venta',
  'errors.trade.deposit_on_its_own':
    'Cobre un anticipo por separado: termine antes esta venta o déjela en espera, y cobre después el anticipo',
  'errors.trade.deposit_not_found': 'No se encontró el anticipo',
  'errors.trade.not_in_practice': 'En el modo de práctica no se cobran anticipos',
  'errors.trade.deposit_amount_required': 'Escriba de cuánto es el anticipo',
  'errors.trade.deposit_in_own_currency': 'Cobre el anticipo en la moneda de la tienda',
  'errors.trade.deposit_not_with_method':
    'Un anticipo es dinero en mano: no se puede pagar con tarjeta de regalo, con vale ni a crédito',
  'errors.trade.deposit_paid_in_full': 'Un anticipo se paga completo al cobrarlo',
  'errors.trade.deposit_already_voided': 'Este anticipo ya estaba anulado',
  'errors.trade.legacy_deposit_not_voided':
    'Este anticipo es anterior a los que se cobran en la caja. Cancele el trabajo para devolverlo',
  'errors.trade.not_allowed':
    'El cobro de este trabajo en la caja no está activado, o usted no puede hacerlo',
  'errors.trade.part_not_offered': 'Este trabajo no se puede pagar así',
  'errors.trade.unknown_work': 'Ese trabajo no se puede cobrar en la caja',
  'errors.trade.take_at_till': 'El dinero de un trabajo aún sin entregar se cobra en la caja',
  'errors.deliveries.delivery_d_status':
    '{d_status, select, delivered {Esta entrega ya llegó, así que no se puede cambiar.} failed {Esta entrega falló, así que no se puede cambiar.} other {Esta entrega se canceló, así que no se puede cambiar.}}',
  'errors.deliveries.delivery_d_status_cannot_become_status':
    'Una entrega {d_status, select, pending {en espera} out {en camino} delivered {entregada} failed {marcada como fallida} other {cancelada}} no se puede marcar como {status, select, pending {en espera} out {en camino} delivered {entregada} failed {fallida} other {cancelada}}.',
  'errors.deliveries.sale_already_going_out_delivery_no': 'Esta venta ya va en camino como {delivery_no}.',
  'errors.deliveries.where_going_enter_address': '¿A dónde va? Escriba la dirección.',
  'errors.deliveries.who_going': '¿Para quién es?',
  'errors.deliveries.who_taking_enter_rider': '¿Quién la lleva? Escriba el repartidor.',
  'errors.deliveries.nothing_goes': 'Aún no va nada en esta entrega. Indique cuánto.',
  'errors.deliveries.only_left': 'Solo quedan {quantity} de {name} por entregar.',
  'errors.layby.belongs_to_another_customer': 'El apartado {reference} es de otro cliente.',
  'errors.layby.method_is_automatic':
    'Esta forma de pago representa dinero cobrado antes. No se puede ofrecer en la caja.',
  'errors.layby.choose_how_money_paid': 'Elija cómo se paga el dinero.',
  'errors.layby.enter_what_being_paid': 'Escriba cuánto se paga.',
  'errors.layby.lay_kept_somebody_choose_customer_first':
    'Un apartado se guarda para alguien. Elija antes el cliente.',
  'errors.layby.lay_paid_cash_card_transfer':
    'Un apartado se paga en efectivo, con tarjeta o por transferencia.',
  'errors.layby.lay_starts_deposit': 'Un apartado empieza con un anticipo.',
  'errors.layby.pays_off_ring_lay_up_till':
    'Con eso queda pagado. Registre el apartado en la caja para terminarlo.',
  'errors.layby.say_why_lay_being_called_off': 'Diga por qué se cancela el apartado.',
  'errors.layby.whole_price_sell_instead': 'Ese es el precio completo. Véndalo.',
  'errors.sales.amount_too_large':
    'Ese importe es demasiado grande. Revise las cantidades, los precios y los pagos.',
  'errors.sales.cannot_return_quantity_name_only':
    'No se pueden devolver {quantity} de {it_name}: solo quedan {remaining} por devolver.',
  'errors.sales.cart_empty': 'El carrito está vacío.',
  'errors.sales.refund_above_rest': 'Es más de lo que queda por reembolsar de esta venta.',
  'errors.sales.coupon_been_used_many_times_may': 'Este cupón ya se usó todas las veces permitidas.',
  'errors.sales.coupon_not_valid_customer_today': 'Este cupón no vale hoy para este cliente.',
  'errors.sales.coupon_once_per_customer_so_choose':
    'Este cupón tiene un límite por cliente, así que elija antes el cliente.',
  'errors.sales.credit_sales_require_registered_customer':
    'Las ventas a crédito necesitan un cliente registrado.',
  'errors.sales.currency_not_currency_shop_takes': 'La tienda no acepta {currency}.',
  'errors.settings.method_kind_fixed':
    'Ya se cobró con este método, así que su tipo no cambia. Añada un método nuevo y oculte este.',
  'errors.sales.enter_how_much_currency_handed_over': 'Escriba cuántos {currency} se entregaron.',
  'errors.sales.enter_value_code':
    '{kind, select, voucher {Escriba el código del vale.} other {Escriba el código de la tarjeta.}}',
  'errors.sales.line_name_err': '{line_name}: {err}',
  'errors.sales.line_name_fraction': '{line_name}: {fraction}',
  'errors.sales.loyalty_not_enabled': 'Los puntos de fidelidad están desactivados.',
  'errors.sales.money_been_paid_against_lay_call':
    'Ya se pagó dinero de este apartado. Cancélelo como apartado.',
  'errors.sales.not_email_address': 'Eso no es un correo electrónico.',
  'errors.sales.not_enough_unexpired_stock_p_name':
    'No hay suficientes existencias sin caducar de {p_name}: {picked} disponibles.',
  'errors.sales.not_phone_number_whatsapp_reach': 'WhatsApp no puede llegar a ese número de teléfono.',
  'errors.sales.held_sale_gone':
    'Esta venta se cobró, se cambió o se eliminó en otro lugar entretanto. Si continúa, será una venta nueva.',
  'errors.sales.nothing_hold': 'No hay nada que dejar en espera.',
  'errors.sales.only_cash_taken_another_currency': 'En otra moneda solo se acepta efectivo.',
  'errors.sales.open_your_shift_before_making_sales': 'Abra su turno antes de vender.',
  'errors.sales.overpayment_only_allowed_cash_payments':
    'Solo en efectivo se puede recibir más de lo que se debe.',
  'errors.sales.p_name_not_available_sale': '{p_name} no está disponible para la venta.',
  'errors.sales.please_select_customer_sale': 'Elija un cliente para esta venta.',
  'errors.sales.reason_required_void_sale': 'Dé un motivo para anular la venta.',
  'errors.sales.sale_already_voided': 'Esta venta ya estaba anulada.',
  'errors.sales.sale_not_paid_card_so_cannot':
    'Esta venta no se pagó con esa tarjeta, así que no se puede reembolsar en ella.',
  'errors.sales.sale_refunds_cannot_voided_use_return':
    'Una venta con reembolsos no se puede anular. Use una devolución.',
  'errors.sales.sale_would_exceed_customer_name_s':
    'Esta venta superaría el límite de crédito de {customer_name}. Aún disponible: {free}.',
  'errors.sales.say_why_line_name_being_given': 'Diga por qué se regala {line_name}.',
  'errors.sales.select_customer_redeem_points': 'Elija un cliente para canjear puntos.',
  'errors.sales.select_least_one_item_return': 'Elija al menos un artículo para devolver.',
  'errors.sales.selected_payment_method_not_available': 'La forma de pago elegida no está disponible.',
  'errors.sales.below_list_price': 'Es menos que el precio habitual, así que debe aprobarlo un supervisor.',
  'errors.sales.user_not_allowed_approve_action': 'Esa persona no puede aprobar esto.',
  'errors.sales.value_not_set_up_yet_switch':
    '{channel, select, email {El correo no está configurado. Actívelo} sms {El SMS no está configurado. Actívelo} other {WhatsApp no está configurado. Actívelo}} en Configuración › Notificaciones.',
  'errors.sales.void_work_cleared':
    'El trabajo que cobró esta venta se borró y ya nada puede conservar su anticipo. Use una devolución.',
  'errors.sales.voided_sales_cannot_refunded': 'Una venta anulada no se puede reembolsar.',
  'errors.sales.what_needs_supervisors_approval':
    '{action, select, voiding_a_sale {Anular una venta necesita la aprobación de un supervisor.} voiding_a_deposit {Anular un anticipo necesita la aprobación de un supervisor.} voiding_a_payment {Anular un pago necesita la aprobación de un supervisor.} refunds {Un reembolso necesita la aprobación de un supervisor.} other {{what}: necesita la aprobación de un supervisor.}}',
  'errors.sales.cancelling_needs_approval': 'Cancelar esto necesita la aprobación de un encargado.',
  'errors.sales.what_requires_manager_authorization':
    '{action, select, applying_discounts {Dar descuentos necesita la aprobación de un encargado.} changing_item_prices {Cambiar precios necesita la aprobación de un encargado.} selling_on_credit {Vender a crédito necesita la aprobación de un encargado.} other {{what}: necesita la aprobación de un encargado.}}',
  'errors.sale_line.quantity_not_positive': 'La cantidad debe ser mayor que cero',
  'errors.sale_line.negative_price': 'El precio no puede ser negativo',
  'errors.sale_line.below_minimum_price': 'El precio está por debajo del mínimo permitido',
  'errors.sale_line.whole_units':
    'Esto se vende en unidades enteras, así que {quantity} no es una cantidad válida',
  'errors.sale_line.whole_units_of':
    'Esto se vende en unidades enteras ({unit}), así que {quantity} no es una cantidad válida',
  'errors.receipt.margin_too_wide':
    'En papel de {paper}, los márgenes pueden tener como máximo {max} mm a cada lado.',
  'errors.receipt.no_room':
    'Con esos márgenes laterales quedan menos de {min} mm para imprimir en papel de {paper}. Redúzcalos.',
  'errors.assets.sign_in_image_too_small':
    'Esa imagen es demasiado pequeña para una pantalla. Use una de al menos {width} píxeles de ancho.',
  'errors.assets.image_larger_than_2_mb_use': 'La imagen supera los 2 MB. Use una más pequeña.',
  'errors.assets.choose_png_jpg_gif_webp_bmp': 'Elija una imagen PNG, JPG, GIF, WebP o BMP.',
  'errors.assets.display_media_size': 'Ese archivo es demasiado grande. Puede tener como máximo {mb} MB.',
  'errors.assets.display_media_type': 'Ese tipo de archivo no se puede mostrar en la pantalla.',
  'errors.assets.file_could_no_longer_found': 'Ese archivo ya no se encontró.',
  'errors.assets.not_file': 'Eso no es un archivo.',
  'errors.receipt.admin_only': 'Solo quien puede configurar los recibos puede cambiar esto.',
  'errors.labels.barcode_needs_module_width':
    'El código de barras necesita un ancho de barra mayor que cero.',
  'errors.labels.give_layout_name_you_will_recognise': 'Dé al diseño un nombre que reconozca.',
  'errors.labels.label_large_poster': 'Una etiqueta tan grande es un cartel. Use como máximo 300 mm.',
  'errors.labels.label_needs_width_height_millimetres':
    'Una etiqueta necesita un ancho y un alto en milímetros.',
  'errors.labels.too_many': 'Son {count, number} etiquetas. Imprima como máximo {most, number} a la vez.',
  'errors.printing.choose_printer_still_exists': 'Esa impresora ya no está configurada. Elija otra.',
  'errors.printing.print_job_no_longer_log': 'Esa impresión ya no está en el registro.',
  'errors.printing.printer_name_already_listed_printout': '{printer_name} ya figura para este documento.',
  'errors.printing.route_no_longer_exists': 'Ese destino de impresión ya no existe.',
  'errors.print_problem.could_not_print': 'No se pudo imprimir: {reason}',
  'errors.print_problem.printing_failed': 'Falló la impresión',
  'errors.print_problem.not_accepted': 'La impresora no aceptó el trabajo',
  'errors.print_problem.no_cups': 'Aquí no se puede imprimir: CUPS no está instalado',
  'errors.print_problem.windows_refused': 'Windows no aceptó el trabajo ({call})',
  'errors.print_problem.windows_no_list': 'Windows no mostró sus impresoras',
  'errors.print_problem.windows_no_printer': 'Windows no tiene ninguna impresora llamada {printer}',
  'errors.print_problem.paper_too_narrow': 'El papel de {printer} es demasiado angosto para esta impresión',
  'errors.print_problem.no_default_printer': 'Este equipo no tiene impresora predeterminada',
  'errors.print_problem.too_long': 'El documento es demasiado largo para un rollo',
  'errors.print_problem.empty': 'El documento impreso salió vacío',
  'errors.print_problem.no_labels': 'No había etiquetas que imprimir',
  'errors.print_problem.sent': 'Enviado a la impresora',
  'errors.print_problem.not_for_labels':
    '{printer} está configurada para otro tipo de impresión ({kind}). Para imprimir etiquetas en ella, conviértala en impresora de etiquetas en Configuración › Impresoras.',
  'errors.print_problem.not_for_sheets':
    '{printer} es una impresora de recibos en red; este documento está diseñado para {paper}. Elija una impresora de hojas, o imprímalo en el rollo.',
  'errors.print_problem.label_rolls_only':
    '{printer} imprime rollos de etiquetas; este documento está diseñado para {paper}. Elija una impresora de hojas.',
  'errors.print_problem.sheets_over_network':
    'No se puede imprimir en impresoras A4 directamente por la red. Instale esta en el equipo y elíjala como «Instalada en este equipo».',
  'errors.print_problem.a_sheet': 'una hoja',
  'errors.print_problem.only_previews':
    '{printer} solo muestra vistas previas, así que no se le puede enviar nada.',
  'errors.print_problem.no_drawer': '{printer} no es una impresora de recibos, así que no tiene cajón.',
  'errors.print_problem.no_receipt_printer':
    'No hay ninguna impresora de recibos para probar. Agregue una primero.',
  'errors.print_problem.system_printer': 'Sistema: {printer}',
  'errors.print_problem.none_assigned': 'Sin impresora asignada',
  'errors.print_problem.printer_gone': 'La impresora a la que iba este trabajo ya no existe.',
  'errors.print_problem.switched_off': '{printer} está desactivada en su perfil de impresora.',
  'errors.print_problem.printer_off': '{printer} está desactivada en su perfil de impresora',
  'errors.print_problem.no_route':
    'No hay ninguna impresora asignada para este tipo de impresión: {job}. Elija una en Configuración, Destinos de impresión.',
  'errors.print_problem.no_printer_for':
    '{jobs}: no hay ninguna impresora asignada. No se imprimirá nada hasta que agregue una.',
  'errors.print_problem.all_switched_off':
    'Todas las impresoras asignadas para imprimir {jobs} están desactivadas.',
  'errors.print_problem.no_address': '{printer} no tiene dirección, así que no se puede conectar con ella.',
  'errors.print_problem.no_items':
    'Nada de este documento está en las categorías de {printer} ({categories}).',
  'errors.print_problem.reachable': '{printer} respondió y está lista.',
  'errors.print_problem.refused':
    '{printer} está en la red, pero rechazó la conexión. Revise el número de puerto; la mayoría de las impresoras de recibos usan el 9100.',
  'errors.print_problem.timeout':
    '{printer} no respondió a tiempo. Revise que la impresora esté encendida y que nada entre ella y la caja bloquee el puerto 9100.',
  'errors.print_problem.unconfirmed':
    '{printer} no confirmó a tiempo que terminó. Es posible que el papel haya salido de todos modos: mire antes de volver a imprimir.',
  'errors.print_problem.away':
    '{printer} está apagada o desconectada. Imprimirá esto por sí sola cuando vuelva: mire antes de volver a imprimir.',
  'errors.print_problem.out_of_paper':
    '{printer} no tiene papel. Puede que imprima esto por sí sola cuando tenga un rollo nuevo: mire antes de volver a imprimir.',
  'errors.print_problem.unreachable':
    'No hay respuesta de {printer}. Revise la dirección, y si la impresora recibió otra distinta.',
  'errors.print_problem.unreachable_because':
    'No se pudo conectar con {printer} ({reason}). Revise la dirección y que la impresora esté en la misma red.',
  'errors.print_problem.invalid_address':
    '«{printer}» no es una dirección de impresora. Use la dirección IP de la impresora, por ejemplo 192.168.1.50:9100.',
  'errors.print_problem.not_networked':
    'Esta impresora no es una impresora de red, así que no hay ninguna dirección que probar.',
  'errors.print_problem.this_printer': 'esta impresora',
  'errors.print_problem.job.receipt': 'recibo',
  'errors.print_problem.jobs.receipt': 'recibos',
  'errors.print_problem.first_jobs.receipt': 'Recibos',
  'errors.print_problem.job.kitchen': 'comanda',
  'errors.print_problem.jobs.kitchen': 'comandas',
  'errors.print_problem.first_jobs.kitchen': 'Comandas',
  'errors.print_problem.job.laundry': 'boleta de lavandería',
  'errors.print_problem.jobs.laundry': 'boletas de lavandería',
  'errors.print_problem.first_jobs.laundry': 'Boletas de lavandería',
  'errors.print_problem.job.job_card': 'orden de reparación',
  'errors.print_problem.jobs.job_card': 'órdenes de reparación',
  'errors.print_problem.first_jobs.job_card': 'Órdenes de reparación',
  'errors.print_problem.job.label': 'etiqueta',
  'errors.print_problem.jobs.label': 'etiquetas',
  'errors.print_problem.first_jobs.label': 'Etiquetas',
  'errors.print_problem.job.report': 'informe',
  'errors.print_problem.jobs.report': 'informes',
  'errors.print_problem.first_jobs.report': 'Informes',
  'errors.stored.backup_not_read': 'No se pudo leer el archivo',
  'errors.stored.backup_gone': 'Esa copia de seguridad ya no existe',
  'errors.stored.backup_damaged': 'La copia de seguridad está dañada ({problem})',
  'errors.stored.backup_foreign': 'Este archivo está dañado o no es una copia de seguridad de Zorvaline.',
  'errors.stored.backup_newer':
    'La copia de seguridad es de una versión más reciente. Actualice primero Zorvaline en este ordenador.',
  'errors.stored.backup_valid': 'Copia de seguridad válida · versión {version} del esquema · ventas: {sales}',
  'errors.stored.backup_doubtful': 'Estos registros pueden faltar o no estar al día: {records}',
  'errors.stored.offline': 'No se pudo conectar con el servidor. Revise su conexión a internet.',
  'errors.stored.timeout': 'El servidor no respondió a tiempo',
  'errors.stored.server_returned': 'Respuesta del servidor: {status_code}',
  'errors.stored.server_answered': 'El servidor respondió {status_code}',
  'errors.stored.other_end_answered': 'El destino respondió {status_code}',
  'errors.stored.signing_secret_unreadable':
    'Su clave de firma no se puede leer en este equipo. Quite el webhook y agréguelo de nuevo.',
  'errors.stored.server_not_reached': 'No se pudo conectar con el servidor.',
  'errors.stored.no_connection_to': 'Sin conexión con {server}: {problem}',
  'errors.stored.no_such_server': 'No existe ningún servidor con ese nombre.',
  'errors.stored.no_connections_taken': 'No acepta conexiones en este puerto.',
  'errors.stored.answered_in': 'Respondió en {duration} ms.',
  'errors.stored.email_off':
    'El correo no está activado. Configure el servidor de correo en Configuración, Notificaciones.',
  'errors.stored.sms_off':
    'Los SMS no están activados. Configure la pasarela en Configuración, Notificaciones.',
  'errors.stored.whatsapp_off':
    'WhatsApp no está activado. Configure la dirección en Configuración, Notificaciones.',
  'errors.stored.push_needs_cloud':
    'Las notificaciones push necesitan conexión con el servicio en la nube de Zorvaline.',
  'errors.stored.mail_addresses_needed':
    'Hacen falta la dirección del servidor de correo y la del remitente.',
  'errors.stored.no_secret': 'Todavía no se guardó ninguna contraseña ni token para este canal.',
  'errors.stored.secret_not_kept':
    'Este dispositivo no puede guardar la contraseña de forma segura, así que no puede enviar notificaciones.',
  'errors.stored.secret_not_read':
    'La contraseña o el token guardados no se pueden leer en este equipo. Vuelva a escribirlos en Configuración, Notificaciones.',
  'errors.stored.draft_deleted': '{name} se eliminó después de escribir este borrador.',
  'errors.stored.draft_switched_off': '{name} se desactivó después de escribir este borrador.',
  'errors.stored.draft_over': 'El último día de esta promoción ya pasó.',
  'errors.stored.draft_repriced': 'El precio de {name} cambió después de escribir este borrador.',
  'errors.stored.draft_recoded': 'El código o el nombre de {name} cambió después de escribir este borrador.',
  'errors.stored.draft_ordered': '{name} se pidió después de escribir este borrador.',
  'errors.stored.draft_reminded': '{name} recibió un recordatorio después de escribir este borrador.',
  'errors.stored.draft_not_needed': 'Ya no hace falta pedir {name}.',
  'errors.stored.draft_moved':
    'Las existencias de {name} cambiaron después de escribir este borrador (antes {before}, ahora {now}).',
  'errors.stored.draft_settled': 'El cliente ya no debe nada.',
  'errors.stored.waiting_for_connection': 'Esperando conexión',
  'errors.stored.interrupted': 'Se interrumpió durante el envío. No se reintenta solo, por si ya se entregó.',
  'errors.stored.sending_limit': 'Se alcanzó el límite de envíos',
  'errors.stored.mail_not_encrypted':
    'El servidor de correo no ofrece cifrado, así que no se envió la contraseña. Pruebe el puerto 465 o 587, o consulte a su proveedor de correo.',
  'errors.stored.mail_refused': 'El servidor de correo rechazó el mensaje: {problem}',
  'errors.stored.mail_hung_up': 'El servidor de correo cortó la conexión',
  'errors.stored.mail_timeout': 'El servidor de correo no respondió a tiempo',
  'errors.stored.not_a_mail_server': 'El servidor no responde como un servidor de correo.',
  'errors.stored.push_not_delivered': 'El servicio de notificaciones no pudo entregarla.',
  'errors.stored.push_device_gone': 'El servicio de notificaciones ya no reconoce este dispositivo.',
  'errors.stored.test_sent': 'Mensaje de prueba enviado a {recipient}.',
  'errors.stored.test_not_sent': 'No se pudo enviar el mensaje de prueba. Revise los ajustes de este canal.',
  'errors.stored.online_copies_not_listed': 'No se pudieron mostrar las copias en línea.',
  'errors.stored.online_copy_not_sent': 'No se pudo enviar la copia.',
  'errors.stored.sync_unreadable':
    'No se pudo leer la respuesta del servidor. Revise la dirección del servidor.',
  'errors.stored.sync_rejected': 'Rechazado por el servidor',
  'errors.stored.sync_waits_for_record': 'Esperando un registro relacionado',
  'errors.stored.sync_conflict': 'Cambio en conflicto en el servidor',
  'errors.stored.code_no_number': 'No hay número de recibo para codificar',
  'errors.stored.code_nothing_typed': 'Escriba lo que debe llevar el código o elija el número de recibo',
  'errors.stored.code_too_much': 'Es demasiado para un código QR que un teléfono pueda leer',
  'errors.stored.code_cannot_carry': '{kind} no admite «{character}»',
  'errors.stored.code_try_qr': '{problem}. Un código QR sí lo admite.',
  'errors.stored.code_too_long':
    'Es demasiado largo para un código de barras en papel de {paper}. Acórtelo o use un código QR.',
  'errors.stored.import_no_product': 'Ningún producto coincide con este código o nombre',
  'errors.stored.import_no_name': 'No se indicó código ni nombre',
  'errors.stored.import_no_variant': 'Este producto tiene variantes. Indique el código de la que quiere',
  'errors.stored.import_no_cost': 'No se pudo leer el costo',
  'errors.stored.import_no_quantity': 'La cantidad debe ser mayor que cero',
  'errors.stored.not_saved_here': 'Ese archivo no se guardó desde aquí.',
  'errors.stored.saved_file_gone': 'Ese archivo ya no está donde se guardó.',
  'errors.stored.no_program': 'Ningún programa de este equipo abre esto.',
  'errors.stored.store_connected_over': 'Conectado por {tls}. Productos en el sitio web: {products}.',
  'errors.stored.store_connected': 'Conectado. Productos en el sitio web: {products}.',
  'errors.stored.store_other_currency':
    'Conectado, pero el sitio web usa {currency} y la caja usa {own}. No se podrán importar pedidos hasta que coincidan.',
  'errors.stored.store_synced': 'Sincronización de cambios terminada',
  'errors.stored.store_synced_fully': 'Sincronización completa terminada',
  'errors.stored.store_order_imported': 'Pedido n.º {number} importado como venta {receipt}',
  'errors.stored.store_product_updated': '«{name}» actualizado en el sitio web',
  'errors.stored.store_product_created': '«{name}» creado en el sitio web',
  'errors.stored.store_no_answer': 'El sitio web no respondió sobre esto',
  'errors.stored.store_slow': 'El sitio web tardó demasiado en responder',
  'errors.stored.store_not_reached': 'No se pudo conectar con el sitio web: {problem}',
  'errors.stored.store_order_unknown_goods':
    'Pedido n.º {number}: «{name}» no está en la caja, así que no se descontaron existencias',
  'errors.stored.store_order_serial':
    'Pedido n.º {number}: «{name}» se vende por número de serie; elija en la página del producto la unidad enviada',
  'errors.stored.store_order_credit_used':
    'Pedido n.º {number}: {credit} se pagan con el saldo a favor del cliente. Cobre solo {rest}',
  'errors.stored.store_order_not_enough':
    'Pedido n.º {number}: no queda suficiente «{name}». Consiga más o avise al cliente',
  'errors.stored.store_order_no_variant':
    'Pedido n.º {number}: «{name}» se pidió sin variante. Cuando se haya enviado, cuente sus variantes e indique 0 en la línea sin variante',
  'errors.stored.store_order_prescription':
    'Pedido n.º {number}: «{name}» solo se vende con receta; compruebe la receta antes de enviarlo',
  'errors.stored.store_order_half_returned':
    'Pedido n.º {number} en el sitio web: {status}. Aquí solo se devolvió una parte. Registre la devolución del resto en la venta {receipt}.',
  'errors.stored.store_order_paid_here':
    'Pedido n.º {number} en el sitio web: {status}. Pero aquí se cobró dinero por él. Registre la devolución en la venta {receipt}.',
  'errors.stored.store_order_unpaid':
    'El pedido n.º {number} se pagó, pero aquí quedan {amount} pendientes. Registre ese pago en la venta {receipt}, salvo que ya lo haya registrado.',
  'errors.stored.store_order_rung_up':
    'El pedido n.º {number} no se importó: se recogió y se pagó en la tienda antes de conectar el sitio web. Si no está entre sus ventas, cóbrelo en la caja.',
  'errors.stored.store_order_trashed':
    'El pedido n.º {number} está en la papelera del sitio web, aunque se pagó o se envió. Si queda anulado, registre la devolución en la venta {receipt}.',
  'errors.stored.store_order_restored':
    'El pedido n.º {number} sigue en pie en el sitio web, pero su venta {receipt} se anuló. Si la mercancía se envía, véndala aquí de nuevo.',
  'errors.stored.store_order_restored_returned':
    'El pedido n.º {number} sigue en pie en el sitio web, pero su venta {receipt} se devolvió. Si la mercancía se envía, véndala aquí de nuevo.',
  'errors.stored.store_order_part_refunded':
    'Se devolvieron {amount} del pedido n.º {number} en el sitio web. Regístrelo en la venta {receipt}: la mercancía que volvió, o solo el dinero.',
  'errors.stored.store_order_paid_back': 'Devuelto en el sitio web',
  'errors.stored.store_order_goods_returned':
    'Se devolvieron {amount} del pedido n.º {number} en el sitio web por {names}. La devolución {return_no} lo repone en las existencias; si no vuelve, corrija las existencias.',
  'errors.stored.store_order_goods_returned_free':
    'En el sitio web se devolvió {names} del pedido n.º {number}, sin reembolso. La devolución {return_no} lo repone en las existencias; si no vuelve, corrija las existencias.',
  'errors.stored.store_order_counted':
    'Un recuento había encontrado más "{name}" de lo esperado. Si los artículos del pedido n.º {number} estaban entre ellos, ahora constan dos veces: corrija las existencias.',
  'errors.stored.store_order_rest_kept':
    'El pedido n.º {number} se reembolsó en el sitio web, pero aquí no se devolvieron {amount}, por ejemplo del envío. Si el cliente también los recibió, regístrelo en la venta {receipt}.',
  'errors.stored.store_order_sent_twice':
    'El sitio web ha enviado el dinero de todo el pedido n.º {number}, pero {amount} ya se habían devuelto aquí en la venta {receipt}. El cliente los tiene dos veces y se los debe a usted.',
  'errors.stored.store_order_refund_recorded':
    'Se devolvieron {amount} del pedido n.º {number} en el sitio web, registrados como devolución {return_no}',
  'errors.stored.store_order_edited':
    'El pedido n.º {number} se modificó en el sitio web y ahora suma {total}. Su venta {receipt} sigue en {before}; registre aquí la diferencia.',
  'errors.stored.store_order_exchanged':
    'El pedido n.º {number} tiene ahora otros artículos en el sitio web. Su venta {receipt} sigue como estaba; cámbielos también aquí o el stock no será correcto.',
  'errors.stored.store_order_changed': 'El pedido n.º {number} se modificó en el sitio web',
  'errors.stored.store_order_booked_anew':
    'El pedido n.º {number} se modificó en el sitio web. La venta {receipt} lo recoge tal como es ahora, en lugar de {before}, y el stock se ha ajustado.',
  'errors.stored.store_order_rest_owed':
    'Aún faltan por pagar {amount}. Registre allí el pago cuando lo reciba.',
  'errors.stored.store_order_overpaid':
    'Se pagaron {amount} más de lo que cuesta ahora. Cuando el cliente los haya recuperado, regístrelo allí como devolución de «To be paid back».',
  'errors.stored.store_order_repack':
    'La lista de preparación {list} tiene lo que hay que empaquetar ahora. Revise el paquete antes de enviarlo.',
  'errors.stored.store_order_undone': 'Pedido n.º {number} en el sitio web: {status}',
  'errors.stored.store_order_voided':
    'Pedido n.º {number} en el sitio web: {status}. Su venta se anuló y las existencias se repusieron',
  'errors.stored.store_order_was_sent': 'Ya se había enviado. Si no vuelve, corrija las existencias.',
  'errors.stored.store_order_twice':
    'El pedido n.º {number} se registró en dos equipos; su segunda venta {receipt} se anuló y las existencias se repusieron',
  'errors.stored.store_order_twice_returned':
    'El pedido n.º {number} se registró en dos equipos y en ambos se devolvieron artículos. Registre la devolución del resto en la venta {receipt}.',
  'errors.stored.store_restored':
    'El sitio web se restauró desde una copia de seguridad. Sus productos reciben los precios y las existencias que tienen aquí',
  'errors.stored.store_record_unreadable':
    'El sitio web no puede leer uno de sus propios registros ({list}, después del ID {before}), así que se deja fuera. Ábrelo y guárdalo allí, o pregunta al proveedor del sitio',
  'errors.stored.store_category_refused':
    'El sitio web rechazó la categoría «{name}»; sus productos van sin ella',
  'errors.stored.store_product_missing':
    '«{name}» ya no está en el sitio web; se ofrecerá de nuevo en la próxima sincronización completa',
  'errors.stored.store_product_deleted':
    '«{name}» se eliminó en el sitio web y sigue así. Para volver a venderlo allí, añádalo allí',
  'errors.stored.store_product_simple':
    '«{name}» tiene variantes aquí, pero es un producto simple en el sitio web; sus variantes no se enviaron',
  'errors.stored.store_variations_unlike':
    '«{name}» se vende aquí en {here} y en el sitio web en {there}. Dé el mismo nombre en ambos lados a lo que es igual y añada lo que falte aquí: hasta entonces no se transmiten las existencias de sus variantes',
  'errors.stored.store_sizes_unclear':
    '«{name}» se vende por tallas en el sitio web, y aquí varios productos tienen ese nombre. Nombre cada uno según su talla, como «{example}»: hasta entonces ningún lado los recibe del otro y no se transmiten sus existencias',
  'errors.stored.store_variation_unclear':
    '«{name}»: la variante «{variant}» no se envió, porque el sitio web lo vende por {attributes}. Póngale un nombre como «{example}»',
  'errors.stored.store_product_counted_by_size':
    '«{name}» se contaba aquí en conjunto ({quantity}). Sus variantes empiezan con las cantidades del sitio web; revíselas.',
  'errors.stored.store_product_counted_whole':
    'El sitio web cuenta «{name}» en conjunto. Aquí no se controlan sus existencias hasta que lo active y cuente cada variante.',
  'errors.stored.store_variation_deleted':
    'La variante «{variant}» de «{name}» se eliminó en el sitio web y sigue así. Para volver a venderla allí, añádala allí',
  'errors.stored.store_description_kept':
    'La descripción de «{name}» en el sitio web tiene formato o imágenes, así que el texto escrito aquí no la sustituyó. Cámbiela en el sitio web',
  'errors.stored.store_product_taxed_apart':
    '«{name}» lleva un impuesto del {here} % aquí y del {there} % en el sitio web. Corrija el lado que esté mal',
  'errors.stored.store_product_packs':
    '«{name}» se lleva aquí por peso o volumen y se vende en paquetes en el sitio web. Los pedidos descuentan aquí lo que contienen los paquetes; cuántos hay se cuenta en el sitio web.',
  'errors.stored.store_product_taken': '«{name}» creado desde el sitio web',
  'errors.stored.store_product_unpriced':
    '«{name}» creado desde el sitio web; no se vende hasta que tenga precio',
  'errors.stored.store_product_conflict': '«{name}» cambió en ambos lados ({fields}); espera una decisión',
  'errors.stored.store_built_anew':
    'El sitio web se creó de nuevo desde la última conexión; sus productos se vinculan desde cero',
  'errors.purchasing.warehouse_required': 'Elija el almacén en que se entrega esta orden.',
  'errors.purchasing.unit_cost_cannot_negative': 'Un costo unitario no puede ser negativo.',
  'errors.purchasing.amount_too_large':
    'Eso suma más de lo que se puede registrar. Revise las cantidades y los costos.',
  'errors.purchasing.only_draft_purchase_orders_edited':
    'Solo se puede cambiar una orden de compra en borrador.',
  'errors.purchasing.po_status_order_cannot_approved':
    '{po_status, select, missing {Esta orden se eliminó, así que no se puede aprobar.} approved {Esta orden ya está aprobada.} ordered {Esta orden ya se pidió.} partially_received {Ya llegó mercancía de esta orden.} received {Esta orden ya se recibió.} other {Esta orden se canceló, así que no se puede aprobar.}}',
  'errors.purchasing.cannot_change_status_from_po_status':
    'Esta orden está {po_status, select, draft {en borrador} approved {aprobada} ordered {pedida} partially_received {recibida en parte} received {recibida} other {cancelada}}, así que no se puede marcar como {status, select, draft {borrador} approved {aprobada} ordered {pedida} partially_received {recibida en parte} received {recibida} other {cancelada}}.',
  'errors.purchasing.use_goods_receiving_mark_items_received':
    'Use «Recibir mercancía» para registrar lo que llegó.',
  'errors.purchasing.order_from_different_supplier': 'Esa orden se hizo a otro proveedor.',
  'errors.purchasing.enter_received_quantities': 'Escriba las cantidades que llegaron.',
  'errors.purchasing.purchase_order_po_status_cannot_receive':
    'Esta orden está {po_status, select, draft {todavía en borrador} received {ya recibida por completo} other {cancelada}}, así que no se puede recibir mercancía de ella.',
  'errors.purchasing.received_on_future': 'La fecha de recepción no puede estar en el futuro.',
  'errors.purchasing.cannot_receive_quantity_name_only':
    'No se pueden recibir {quantity} de {it_name}: solo faltan {remaining}. Registre el resto en una orden nueva.',
  'errors.purchasing.batch_number_required_name': 'Escriba el número de lote de {it_name}.',
  'errors.purchasing.expiry_date_required_name': 'Escriba la fecha de caducidad de {it_name}.',
  'errors.purchasing.say_why_goods_going_back': 'Diga por qué se devuelve la mercancía.',
  'errors.purchasing.enter_what_going_back': 'Escriba las cantidades que se devuelven.',
  'errors.purchasing.say_why_prices_change':
    'Indique la nota de crédito o la factura, o por qué cambia el precio.',
  'errors.purchasing.enter_right_price': 'Escriba el precio correcto de al menos un artículo.',
  'errors.purchasing.product_name_not_po_number': '{product_name} no está en {po_number}.',
  'errors.purchasing.only_returnable_product_name_arrived_po':
    'De {product_name} solo se pueden devolver todavía {returnable} en {po_number}.',
  'errors.purchasing.choose_least_one_thing_order': 'Elija al menos un artículo para pedir.',
  'errors.purchasing.choose_supplier_p_name_never_been': 'Elija un proveedor para {p_name}.',
  'errors.suppliers.supplier_name_required': 'Un proveedor necesita un nombre.',
  'errors.suppliers.supplier_still_owed_money_cannot_deleted':
    'Todavía se debe dinero a este proveedor, así que no se puede eliminar.',
  'errors.suppliers.refund_above_credit': '{name} solo le debe {credit}.',
  'errors.suppliers.drawer_counted':
    'El cajón que lo pagó se contó después. Pida a un encargado o a un contador que anule el pago.',
  'errors.suppliers.cancel_cheque_instead': 'Cancele el cheque en la página Cheques.',
  'errors.suppliers.withholding_percentage_below_100':
    'La retención debe ser de al menos 0% y menor que 100%.',
  'errors.expenses.date_required': 'Elija la fecha.',
  'errors.expenses.open_shift_pay_expense_from_cash': 'Abra un turno para pagar un gasto del cajón.',
  'errors.finance.asset_already_been_disposed': 'Este activo ya se dio de baja.',
  'errors.finance.asset_disposed_before_bought':
    'Un activo no se puede dar de baja antes del día en que se compró.',
  'errors.finance.asset_cost_something': 'Escriba cuánto costó el activo.',
  'errors.finance.choose_month': 'Elija el mes.',
  'errors.finance.enter_how_much_went_bank': 'Escriba cuánto se llevó al banco.',
  'errors.finance.money_go_from_one_account_another': 'El dinero tiene que pasar de una cuenta a otra.',
  'errors.finance.name_asset': 'Dé un nombre al activo.',
  'errors.finance.say_how_many_months_will_last': 'Diga cuántos meses durará.',
  'errors.finance.some_those_lines_not_account': 'Algunas de esas líneas no son de esta cuenta.',
  'errors.finance.some_those_lines_were_reconciled_already': 'Algunas de esas líneas ya estaban conciliadas.',
  'errors.finance.ticked_lines_come_cleared_which':
    'Las líneas marcadas suman {cleared}, con {difference} de diferencia respecto al extracto.',
  'errors.finance.what_worth_end_less_than_cost': 'Lo que vale al final tiene que ser menos de lo que costó.',
  'errors.requisitions.only_submitted_requisition_decided': 'Solo se puede decidir una solicitud enviada.',
  'errors.requisitions.requisition_approved_somebody_other_than':
    'Una solicitud de gasto la aprueba otra persona, no quien la creó.',
  'errors.expenses.amount_too_large': 'Ese importe es demasiado grande. Revise las cantidades y los precios.',
  'errors.expenses.c_name_been_used_so_archive':
    '{c_name} ya se usó, así que se puede archivar pero no eliminar.',
  'errors.expenses.lines_add_up_linetotal_which_not':
    'Las líneas suman {lineTotal}, que no es el importe de {amount}.',
  'errors.expenses.there_already_category_called_input_name': 'Ya hay una categoría llamada {input_name}.',
  'errors.finance.budget_cannot_negative': 'Un presupuesto no puede ser negativo.',
  'errors.finance.budget_month_like_2026_09': 'Un presupuesto es para un mes, como 2026-09.',
  'errors.requisitions.before_status_requisition_cannot':
    'Esta solicitud está {before_status, select, draft {en borrador} submitted {en espera de aprobación} approved {aprobada} spent {gastada} rejected {rechazada} other {retirada}}, así que no se puede {to, select, submitted {enviar a aprobación} other {retirar}}.',
  'errors.requisitions.before_status_requisition_cannot_spent':
    'Esta solicitud está {before_status, select, draft {en borrador} submitted {en espera de aprobación} approved {aprobada} spent {gastada} rejected {rechazada} other {retirada}}, así que no se puede gastar.',
  'errors.requisitions.before_status_requisition_no_longer':
    'Esta solicitud está {before_status, select, draft {en borrador} submitted {en espera de aprobación} approved {aprobada} spent {gastada} rejected {rechazada} other {retirada}}, así que ya no se puede cambiar.',
  'errors.requisitions.each_line_needs_quantity_greater_than':
    'Cada línea necesita una cantidad mayor que cero.',
  'errors.requisitions.line_cannot_negative_amount': 'Una línea no puede tener un importe negativo.',
  'errors.requisitions.only_approved_requisition_spent_against':
    'Solo se puede gastar de una solicitud aprobada.',
  'errors.requisitions.only_person_who_raised_requisition': 'Solo quien creó una solicitud puede retirarla.',
  'errors.requisitions.only_person_who_raised_requisition_change':
    'Solo quien creó una solicitud puede cambiarla.',
  'errors.requisitions.only_person_who_raised_requisition_send':
    'Solo quien creó una solicitud puede enviarla.',
  'errors.requisitions.requisition_more_than_nothing': 'El total de una solicitud debe ser mayor que cero.',
  'errors.requisitions.requisition_needs_least_one_thing_being':
    'Agregue al menos un artículo a la solicitud.',
  'errors.requisitions.say_what_money': 'Diga para qué es el dinero.',
  'errors.cheques.amount_required': 'Escriba el importe del cheque.',
  'errors.cheques.approver_not_allowed': 'Esa persona no puede aprobar la anulación de un cheque.',
  'errors.cheques.bad_account': 'La cuenta {code} no se puede usar aquí. Elija otra.',
  'errors.cheques.bad_direction': 'Un cheque es recibido o emitido.',
  'errors.cheques.bank_missing': 'No se encontró esa cuenta bancaria.',
  'errors.cheques.bank_name_required': 'Dé un nombre a la cuenta bancaria.',
  'errors.cheques.bank_required': 'Elija la cuenta bancaria de la que sale el cheque.',
  'errors.cheques.cannot_bounce': 'Solo se puede rechazar un cheque que espera cobrarse.',
  'errors.cheques.cannot_clear': 'Solo un cheque pendiente se puede marcar como cobrado.',
  'errors.cheques.cannot_deposit': 'Solo se puede depositar un cheque recibido que sigue pendiente.',
  'errors.cheques.cannot_void': 'Solo se puede anular un cheque pendiente o depositado.',
  'errors.cheques.customer_required': 'Elija el cliente cuya cuenta paga este cheque.',
  'errors.cheques.deposit_first': 'Solo un cheque depositado se puede marcar como cobrado.',
  'errors.cheques.due_before_date': 'El vencimiento no puede ser anterior a la fecha del cheque.',
  'errors.cheques.missing': 'No se encontró ese cheque.',
  'errors.cheques.more_than_owed': 'Eso es más de lo que debe {name}.',
  'errors.cheques.needs_approval': 'Anular un cheque necesita la aprobación de un encargado.',
  'errors.cheques.not_due': 'Este cheque no se puede depositar antes del {date}.',
  'errors.cheques.number_required': 'Escriba el número del cheque.',
  'errors.cheques.number_used': 'El cheque {number} ya se emitió en esta cuenta bancaria.',
  'errors.cheques.party_required': 'Diga de quién o para quién es el cheque.',
  'errors.cheques.reason_required': 'Dé un motivo.',
  'errors.cheques.supplier_required': 'Elija el proveedor al que paga este cheque.',
  'errors.cloud_backup.no_copy_opened':
    'Ninguna de las copias se abrió con eso. Se protegieron en: {devices}. Cada dispositivo muestra su clave de recuperación en Configuración › Copias de seguridad.',
  'errors.join.inactive_person':
    'Esa persona está desactivada en {business}. Consulte a un propietario o administrador.',
  'errors.join.not_allowed':
    'Solo un propietario o administrador de {business} puede agregar un equipo. Pida a uno de ellos que inicie sesión aquí.',
  'errors.join.sent_body': '{device} se unió al negocio, con la sesión de {person}.',
  'errors.join.sent_title': 'Datos enviados a un equipo nuevo',
  'errors.sync.entry_missing': 'Ese cambio ya no espera su envío.',
  'errors.sync.request_unavailable':
    'Este dispositivo no está conectado a Zorvaline, así que no puede pedir a las cajas que se sincronicen.',
  'errors.web.already_set_up': 'Este negocio ya está configurado aquí.',
  'errors.web.backup_key_needed': 'Escriba la frase secreta de las copias o la clave de recuperación.',
  'errors.cloud_backup.none_online': 'Aún no hay copias en línea de este negocio.',
  'errors.join.unknown_person':
    'Esta caja aún no conoce a esa persona. Abra Configuración › Sincronización en la caja donde se agregó, elija Sincronizar ahora y vuelva a intentarlo.',
  'errors.cloud_backup.recovery_key_rules': 'Una clave de recuperación tiene de 8 a 10 letras o dígitos.',
  'errors.web.unexpected': 'No se pudo conectar con el negocio. Vuelva a intentarlo.',
  'errors.api_keys.needs_cloud':
    'Las claves de API están en la nube. Conecte antes esta caja a internet e inicie sesión en Zorvaline.',
  'errors.api_keys.refused': 'El servidor rechazó la solicitud: {reason}',
  'errors.cloud_backup.copy_did_not_arrive_whole_try': 'La copia no llegó completa. Vuelva a intentarlo.',
  'errors.cloud_backup.copy_locked_another_computer_enter':
    'Esta copia se protegió en otro equipo. Escriba la clave de recuperación de ese equipo.',
  'errors.cloud_backup.copy_locked_business_passphrase_enter':
    'Esta copia está protegida con la frase secreta de las copias del negocio. Escríbala para continuar.',
  'errors.cloud_backup.file_not_zorvaline_cloud_backup':
    'Este archivo no es una copia en línea de Zorvaline.',
  'errors.cloud_backup.there_nowhere_online_keep_backups':
    'Aún no hay un lugar en línea donde guardar copias. Inicie sesión antes en Zorvaline.',
  'errors.join.bad_key': 'Ese vínculo entre las cajas ya no es válido. Únase otra vez.',
  'errors.notices.acknowledge_first': 'Elija «Entendido» para cerrar este aviso.',
  'errors.platform.only_owner_open_copy_passphrase_recovery':
    'Solo el propietario puede abrir una copia con su frase secreta o clave de recuperación.',
  'errors.platform.use_https_address_http_only_server':
    'Use una dirección https. Con http solo funciona un servidor de este equipo.',
  'errors.lan.already_saved':
    'La caja principal ya había guardado esto antes de cortarse la conexión. Compruébelo antes de repetirlo.',
  'errors.lan.cannot_listen': 'No se pudo abrir esta caja a las demás: {reason}',
  'errors.lan.clocks_differ':
    'Los relojes de esta caja y de {name} difieren demasiado. Ponga la fecha, la hora y la zona horaria correctas en ambas.',
  'errors.lan.is_server': 'Esta caja es la principal de otras. Desvincúlelas antes.',
  'errors.lan.last_was_saved':
    'Una entrada anterior de este tipo desde esta caja se guardó justo antes de cortarse la conexión. Compruébela y guarde otra vez si esta es distinta.',
  'errors.lan.not_a_till': 'No hay ninguna caja de Zorvaline en esa dirección.',
  'errors.lan.not_server': 'Esta caja no es una caja principal.',
  'errors.lan.pairing_closed':
    'La caja principal no espera ninguna caja nueva. Elija antes «Agregar una caja» en ella.',
  'errors.lan.port_in_use': 'El puerto {port} lo usa otro programa de este equipo.',
  'errors.lan.printer_till_offline': 'No hay conexión con {name}, que tiene la impresora.',
  'errors.lan.refused': 'La caja principal rechazó la solicitud.',
  'errors.lan.till_offline': 'No hay conexión con {name}.',
  'errors.lan.too_large': 'Es demasiado grande para enviarlo a la caja principal. Agréguelo allí.',
  'errors.lan.too_large_here':
    'Es demasiado grande para traerlo a una caja vinculada. Hágalo en la caja principal.',
  'errors.lan.too_many_attempts':
    'Demasiados códigos incorrectos. Vuelva a intentarlo en {minutes, plural, one {# minuto} other {# minutos}}.',
  'errors.lan.unanswered':
    '{name} no respondió. Repita esto aquí cuando vuelva a estar accesible: se guarda una sola vez.',
  'errors.lan.unlinked': '{name} ya no conoce esta caja. Vincúlela otra vez.',
  'errors.lan.unreachable': 'No hay conexión con {name}. Compruebe que está encendida y en la misma red.',
  'errors.lan.unreachable_address': 'Ninguna caja responde en {address}.',
  'errors.lan.unreadable': 'No se pudo leer la respuesta de la caja principal.',
  'errors.lan.unsynced':
    '{count, plural, one {# cambio de esta caja aún no se ha sincronizado. Sincronice antes, o se quedará atrás.} other {# cambios de esta caja aún no se han sincronizado. Sincronice antes, o se quedarán atrás.}}',
  'errors.lan.version_mismatch':
    'Las cajas tienen versiones distintas: {mine} aquí, {main} en la caja principal. Actualice ambas.',
  'errors.lan.wrong_code': 'Ese código no es correcto. Intentos que quedan: {left}.',
  'errors.lan.wrong_code_closed':
    'Ese código no es correcto, y no quedan intentos. Cree un código nuevo en la caja principal.',
  'errors.lan.wrong_hub': 'En esa dirección responde otra caja, no aquella a la que está vinculada esta.',
  'errors.insights.report_not_available_you': 'Ese informe no está disponible para usted.',
  'errors.modules.kitchen_ticket_no_longer_exists': 'Esa comanda ya no existe.',
  'errors.modules.set_address_your_ordering_page_under':
    'Defina antes la dirección de su página de pedidos en Configuración › Pedidos desde la mesa.',
  'errors.qr_orders.order_already_been_row_status':
    'Este pedido ya fue {row_status, select, accepted {aceptado} other {rechazado}}.',
  'errors.qr_orders.choose_variant': '{name} tiene varias variantes. Indique cuál recibe el cliente.',
  'errors.qr_orders.how_much': '{name} se vende por peso o medida. Indique cuánto recibe el cliente.',
  'errors.qr_orders.whose_guests':
    'Los clientes de {table} pasaron a otra cuenta. Diga si pidieron ellos o unos clientes nuevos.',
  'errors.qr_orders.guests_paid':
    'Unos clientes de {table} han pagado desde que llegó este pedido. Diga si es suyo o de quienes están allí ahora.',
  'errors.qr_orders.say_why_being_turned_away': 'Diga por qué se rechaza.',
  'errors.restaurant.bills_would_not_add_up_order':
    'Las cuentas no sumarían el pedido, así que no se dividió nada.',
  'errors.restaurant.cancelling_item_already_sent_kitchen':
    'Cancelar un artículo ya preparado o enviado a la cocina necesita un supervisor.',
  'errors.restaurant.choose_orders_merge': 'Elija los pedidos que se unen.',
  'errors.restaurant.choose_two_different_orders': 'Elija dos pedidos distintos.',
  'errors.restaurant.close_open_order_before_removing_table':
    'Cierre el pedido abierto antes de quitar la mesa.',
  'errors.restaurant.gone_kitchen_cancel_order_again_new':
    'Ya pasó a la cocina. Cancélelo y pídalo otra vez como nuevo.',
  'errors.restaurant.menu_item_not_available': '«{name}» ya no está disponible.',
  'errors.restaurant.no_items_add': 'No hay artículos que agregar.',
  'errors.restaurant.not_allowed_merge': 'Usted no puede unir pedidos.',
  'errors.restaurant.not_allowed_move': 'Usted no puede mover pedidos a otra mesa.',
  'errors.restaurant.not_allowed_split': 'Usted no puede dividir pedidos.',
  'errors.restaurant.not_your_station': 'Esa no es su estación.',
  'errors.restaurant.order_already_closed': 'Este pedido ya está cerrado.',
  'errors.restaurant.order_already_table': 'El pedido ya está en esa mesa.',
  'errors.restaurant.order_closed': 'Este pedido está cerrado.',
  'errors.restaurant.order_no_already_been_merged_into': 'El pedido {order_no} ya se unió a otro.',
  'errors.restaurant.order_no_already_been_paid': 'El pedido {order_no} ya está pagado.',
  'errors.restaurant.order_no_cancelled': 'El pedido {order_no} se canceló.',
  'errors.restaurant.order_no_items': 'Este pedido no tiene artículos.',
  'errors.restaurant.quantity_must_positive': 'La cantidad debe ser mayor que cero.',
  'errors.restaurant.queue_is_fifo': 'Esta estación toma sus comandas en orden. Empiece por la más antigua.',
  'errors.restaurant.reduce_quantity_cancelling_item_after':
    'Ya pasó a la cocina. Para reducirlo, cancele el artículo y agréguelo otra vez.',
  'errors.restaurant.section_name_required': 'Una zona necesita un nombre.',
  'errors.restaurant.table_name_required': 'Una mesa necesita un nombre.',
  'errors.restaurant.table_service_off_merge':
    'El servicio de mesas está desactivado, así que no se pueden unir pedidos.',
  'errors.restaurant.table_service_off_move':
    'El servicio de mesas está desactivado, así que no se pueden mover pedidos.',
  'errors.restaurant.table_service_off_split':
    'El servicio de mesas está desactivado, así que no se pueden dividir pedidos.',
  'errors.restaurant.target_name_already_order_merge_into':
    '{target_name} ya tiene un pedido. Una este al suyo.',
  'errors.restaurant.there_no_new_items_send': 'No hay artículos nuevos que enviar.',
  'errors.stations.last_one': 'Es la última estación activa, así que sigue activada.',
  'errors.stations.missing': 'No se encontró esa estación.',
  'errors.stations.name_required': 'Una estación necesita un nombre.',
  'errors.waiters.already_picked_up': 'Esto ya se recogió.',
  'errors.waiters.bad_code': 'El código de un mesero tiene de 1 a 12 letras, dígitos o guiones.',
  'errors.waiters.bad_status': 'Elija uno de los estados.',
  'errors.waiters.cannot_nudge': 'Usted no puede llamar a un mesero.',
  'errors.waiters.claim_off': 'Aquí los meseros no toman mesas.',
  'errors.waiters.code_taken': 'Otro mesero tiene ese código.',
  'errors.waiters.not_a_waiter': 'Usted no figura como mesero.',
  'errors.waiters.not_employed': 'Este mesero no trabaja aquí en este momento.',
  'errors.waiters.not_found': 'No se encontró a ese mesero.',
  'errors.waiters.not_your_table': 'Esa no es su mesa.',
  'errors.waiters.nudge_not_ready': 'Esto aún no está listo.',
  'errors.waiters.nudge_off': 'Las llamadas a meseros están desactivadas.',
  'errors.waiters.nudge_too_soon':
    'Se acaba de llamar al mesero. Vuelva a intentarlo en {seconds, plural, one {# segundo} other {# segundos}}.',
  'errors.waiters.person_missing': 'No se encontró a esa persona.',
  'errors.waiters.person_required': 'Elija a la persona, o agregue una nueva.',
  'errors.waiters.pin_required': 'Un mesero nuevo necesita un PIN o una contraseña.',
  'errors.waiters.same_waiter': 'Elija otro mesero.',
  'errors.waiters.section_missing': 'No se encontró esa zona.',
  'errors.waiters.shift_ends_before': 'Una jornada tiene que terminar después de empezar.',
  'errors.waiters.shift_missing': 'No se encontró esa jornada.',
  'errors.waiters.shift_overlaps': 'Esta jornada coincide con otra del mismo mesero.',
  'errors.waiters.shift_times': 'Elija cuándo empieza y termina la jornada.',
  'errors.waiters.shift_too_long': 'Una jornada puede durar como máximo 24 horas.',
  'errors.waiters.table_taken': 'Otro mesero tiene esa mesa.',
  'errors.pharmacy.order_already_paid': 'La receta {ref} ya está pagada.',
  'errors.pharmacy.order_cancelled': 'La receta {ref} se canceló.',
  'errors.pharmacy.restricted_needs_prescription':
    '{name} es un medicamento controlado: prepárelo como receta en Dispensación y cóbrelo después aquí.',
  'errors.gym.pending_exists': '{ref} ya espera el cobro en la caja. Cóbrela, o cancélela antes',
  'errors.gym.membership_already_paid': '{ref} ya está pagada',
  'errors.gym.membership_cancelled': '{ref} se canceló',
  'errors.gym.renew_first':
    '{ref} no espera ningún pago. Renuévela antes en la página Socios y cobre después la renovación',
  'errors.appointments.not_chargeable': '{ref} no tuvo lugar, así que no hay nada que cobrar',
  'errors.laundry.service_needs_step': 'Elija al menos un paso de este servicio.',
  'errors.laundry.pickup_address_required': 'Indique la dirección donde se recoge la ropa.',
  'errors.laundry.delivery_address_required': 'Indique la dirección donde se entrega la ropa.',
  'errors.laundry.items_locked': 'El trabajo en estas prendas ya empezó, así que no se pueden cambiar.',
  'errors.laundry.total_below_deposit':
    'El total nuevo es menor que el anticipo ya pagado. Cancele la boleta y devuelva el dinero.',
  'errors.laundry.only_one_step_back': 'Una boleta solo puede retroceder un paso a la vez.',
  'errors.laundry.rider_required': 'Diga quién la lleva a domicilio.',
  'errors.laundry.refund_needs_shift': 'Abra un turno para devolver el anticipo en efectivo.',
  'errors.laundry.not_collected_yet': 'Aún no se ha recogido la ropa del cliente.',
  'errors.appointments.not_a_service': 'Ese no es un servicio que se pueda reservar',
  'errors.appointments.bad_price': 'Un precio no puede ser negativo',
  'errors.appointments.already_charged': 'Esta cita ya se cobró',
  'errors.appointments.charged_void_sale_first': 'Esta cita ya se cobró. Anule o reembolse antes su venta',
  'errors.gym.nothing_to_renew': 'No hay ninguna membresía que renovar. Elija un plan',
  'errors.pharmacy.order_not_found': 'No se encontró ese pedido de receta.',
  'errors.appointments.appointment_lasts_between_five_minutes':
    'Una cita dura entre cinco minutos y doce horas.',
  'errors.appointments.booking_cancelled': 'Esta cita se canceló.',
  'errors.appointments.booking_status_cannot_become_status':
    'Una cita {a_status, select, booked {reservada} arrived {marcada como llegada} done {hecha} no_show {marcada como «No vino»} other {cancelada}} no se puede marcar como {status, select, booked {reservada} arrived {llegada} done {hecha} no_show {«No vino»} other {cancelada}}.',
  'errors.appointments.choose_when_starts': 'Elija cuándo empieza.',
  'errors.appointments.only_booking_not_started_moved': 'Solo se puede mover una cita que no ha empezado.',
  'errors.appointments.time_taken_customer_name_booked':
    'Esa hora está ocupada: {customer_name} tiene cita entonces ({appointment_no}).',
  'errors.appointments.what_appointment': 'Diga para qué es la cita.',
  'errors.appointments.who_appointment': 'Diga para quién es la cita.',
  'errors.gym.bad_duration': 'Un plan dura de 1 a 3660 días.',
  'errors.gym.bad_price': 'Un precio no puede ser negativo.',
  'errors.gym.bad_status': 'Elija inscrito, asistió, no vino o cancelado.',
  'errors.gym.bad_time': 'Elija cuándo empieza la clase.',
  'errors.gym.booking_missing': 'No se encontró esa inscripción.',
  'errors.gym.cannot_freeze': 'Solo se puede congelar una membresía vigente.',
  'errors.gym.capacity_below_booked':
    '{booked, plural, one {Ya hay # persona inscrita, así que la clase no puede tener menos plazas.} other {Ya hay # personas inscritas, así que la clase no puede tener menos plazas.}}',
  'errors.gym.class_cancelled': 'Esta clase se canceló.',
  'errors.gym.class_full': 'Esta clase está completa.',
  'errors.gym.class_missing': 'No se encontró esa clase.',
  'errors.gym.class_name_required': 'Dé un nombre a la clase.',
  'errors.gym.membership_missing': 'No se encontró esa membresía.',
  'errors.gym.no_membership_on_day': 'No tiene ninguna membresía vigente el día de la clase.',
  'errors.gym.not_frozen': 'Esta membresía no está congelada.',
  'errors.gym.plan_missing': 'No se encontró ese plan.',
  'errors.gym.plan_name_required': 'Dé un nombre al plan.',
  'errors.gym.plan_retired': 'Este plan ya no se vende.',
  'errors.gym.reason_required': 'Dé un motivo.',
  'errors.laundry.add_least_one_garment': 'Agregue al menos una prenda.',
  'errors.laundry.collected_tickets_cannot_change_status': 'Una boleta retirada no puede cambiar de estado.',
  'errors.laundry.garment_name_required': 'Una prenda necesita un nombre.',
  'errors.laundry.laundry_tickets_need_named_customer_so':
    'Una boleta de lavandería necesita un cliente registrado, para poder devolver la ropa.',
  'errors.laundry.price_cannot_negative': 'Un precio no puede ser negativo.',
  'errors.laundry.service_name_required': 'Un servicio necesita un nombre.',
  'errors.laundry.step_not_on_route': 'Esta boleta no pasa por ese paso.',
  'errors.laundry.ticket_already_collected': 'Esta boleta ya se retiró.',
  'errors.laundry.ticket_cancelled': 'Esta boleta se canceló.',
  'errors.laundry.ticket_closed': 'Esta boleta está cerrada.',
  'errors.laundry.use_collect_action_complete_payment': 'Entréguela en la caja, donde se completa el pago.',
  'errors.pharmacy.add_least_one_item_dispense': 'Agregue al menos un artículo por dispensar.',
  'errors.pharmacy.not_enough_unexpired_stock_short_name':
    'No hay suficientes existencias sin caducar de {short_name}: faltan {shortfall}.',
  'errors.pharmacy.prescriber_prescription_number_required':
    'El médico y el número de receta son obligatorios para {restricted}.',
  'errors.repair.collected_jobs_cannot_change_status': 'Una reparación retirada no puede cambiar de estado.',
  'errors.repair.customer_complaint_required': 'Diga qué fallo indica el cliente.',
  'errors.repair.device_item_type_required': 'Diga qué artículo es.',
  'errors.repair.job_already_collected': 'Esta reparación ya se retiró.',
  'errors.repair.job_cancelled': 'Esta reparación se canceló.',
  'errors.repair.job_closed': 'Esta reparación está cerrada.',
  'errors.repair.nothing_bill_job': 'No hay nada que cobrar en esta reparación.',
  'errors.repair.part_name_required': 'Un repuesto necesita un nombre.',
  'errors.repair.repair_jobs_need_named_customer': 'Una reparación necesita un cliente registrado.',
  'errors.crm.activity_missing': 'No se encontró esa actividad.',
  'errors.crm.bad_kind': 'Elija qué tipo de actividad es.',
  'errors.crm.bad_stage': 'Elija una de las etapas.',
  'errors.crm.campaign_already_sent': 'Esta campaña ya se envió.',
  'errors.crm.campaign_body_required': 'Escriba el mensaje de la campaña.',
  'errors.crm.campaign_missing': 'No se encontró esa campaña.',
  'errors.crm.campaign_name_required': 'Dé un nombre a la campaña.',
  'errors.crm.customer_required': 'Elija el cliente, o dé un nombre a uno nuevo.',
  'errors.crm.lead_missing': 'No se encontró ese prospecto.',
  'errors.crm.lead_not_theirs': 'Ese prospecto es de otro cliente.',
  'errors.crm.lost_reason_required': 'Diga por qué se perdió.',
  'errors.crm.segment_missing': 'No se encontró ese segmento.',
  'errors.crm.segment_name_required': 'Dé un nombre al segmento.',
  'errors.crm.summary_required': 'Diga en pocas palabras qué pasó.',
  'errors.crm.title_required': 'Dé un título al prospecto.',
  'errors.projects.bad_link': 'Ese tipo de registro no se puede vincular a un proyecto.',
  'errors.projects.bad_minutes': 'Escriba un tiempo entre un minuto y un día.',
  'errors.projects.bad_status': 'Elija uno de los estados de un proyecto.',
  'errors.projects.bad_task_status': 'Elija uno de los estados de una tarea.',
  'errors.projects.due_before_start': 'Un proyecto no puede terminar antes de empezar.',
  'errors.projects.link_missing': 'No se encontró el registro que se vincula.',
  'errors.projects.milestone_missing': 'No se encontró ese hito.',
  'errors.projects.milestone_name_required': 'Dé un nombre al hito.',
  'errors.projects.missing': 'No se encontró ese proyecto.',
  'errors.projects.name_required': 'Dé un nombre al proyecto.',
  'errors.projects.not_your_hours': 'Solo puede anotar sus propias horas.',
  'errors.projects.task_missing': 'No se encontró esa tarea.',
  'errors.projects.task_title_required': 'Dé un título a la tarea.',
  'errors.projects.time_missing': 'No se encontró ese tiempo anotado.',
  'errors.atelier.already_stage': 'Todas las prendas ya están en esa etapa.',
  'errors.atelier.amount_too_large': 'El pedido suma demasiado. Revise sus precios.',
  'errors.atelier.bespoke_order_needs_named_client_measure':
    'Un pedido a medida necesita un cliente registrado a quien medir.',
  'errors.atelier.choose_when_fitting': 'Elija cuándo es la prueba.',
  'errors.atelier.choose_when_order_due': 'Elija para cuándo es el pedido.',
  'errors.atelier.client_already_group': 'Ese cliente ya tiene un pedido en este grupo.',
  'errors.atelier.describe_fabric_client_brought_garment':
    'Describa la tela que trajo el cliente para esta prenda: {garment_type}.',
  'errors.atelier.each_garment_line_needs_least_one': 'Cada línea de prendas necesita al menos una pieza.',
  'errors.atelier.enter_amount': 'Escriba un importe.',
  'errors.atelier.enter_how_much': 'Escriba cuánto.',
  'errors.atelier.every_garment_ready_before_order_handed':
    'Todas las prendas tienen que estar listas antes de entregar el pedido.',
  'errors.atelier.fitting_already_been_recorded': 'Esta prueba ya se registró.',
  'errors.atelier.garment_delivered_handing_over_where':
    'Una prenda se entrega al entregar el pedido, donde se cobra el saldo.',
  'errors.atelier.group_closed': 'Este grupo está cerrado.',
  'errors.atelier.how_much_fabric_does_garment_take': 'Diga cuánta tela lleva la prenda.',
  'errors.atelier.fabric_is_settled': 'Esta prenda ya tiene su tela.',
  'errors.atelier.more_than_balance_due_still_owed': 'Eso es más que los {balance_due} que aún se deben.',
  'errors.atelier.name_group': 'Dé un nombre al grupo.',
  'errors.atelier.not_phone_number_message_reach': 'Ningún mensaje puede llegar a ese número de teléfono.',
  'errors.atelier.nothing_matches_scan_code': 'Nada coincide con «{scan_code}».',
  'errors.atelier.only_issued_p_name_went_order': 'Solo {issued} de {p_name} fueron a este pedido.',
  'errors.atelier.open_your_shift_before_paying_money': 'Abra su turno antes de devolver dinero.',
  'errors.atelier.open_your_shift_before_taking_money': 'Abra su turno antes de cobrar.',
  'errors.atelier.order_no_been_delivered': 'El pedido {order_no} ya se entregó.',
  'errors.atelier.printed_twice':
    'Dos pedidos se imprimieron con {scan_code} mientras los equipos estaban sin conexión. Elija el correcto.',
  'errors.atelier.price_cannot_negative': 'Un precio no puede ser negativo.',
  'errors.atelier.say_what_each_garment': 'Diga qué es cada prenda.',
  'errors.atelier.say_why_order_cancelled': 'Diga por qué se cancela el pedido.',
  'errors.atelier.no_stage_after_this': 'No hay ninguna etapa después de esta.',
  'errors.atelier.stage_in_use':
    'Prendas en la etapa «{stage}»: {count}. Hay que moverlas antes de quitar esta etapa.',
  'errors.atelier.there_no_stage_stage': 'No hay ninguna etapa {to_stage}.',
  'errors.atelier.user_not_allowed_approve': 'Esa persona no puede aprobar esto.',
  'errors.atelier.what_needs_managers_approval':
    '{action, select, handing_over_a_garment_with_money_owed {Entregar una prenda con dinero pendiente necesita la aprobación de un encargado.} leaving_a_balance_on_the_account {Dejar un saldo a crédito necesita la aprobación de un encargado.} cancelling_an_order {Cancelar un pedido necesita la aprobación de un encargado.} other {{what}: necesita la aprobación de un encargado.}}',
  'errors.atelier.whose_garment': 'Diga de quién es la prenda.',
  'errors.atelier_clients.check_outside_outside_usual_range_value':
    'Revise {outside}: fuera del rango habitual ({value}).',
  'errors.atelier_clients.choose_picture': 'Elija una imagen.',
  'errors.atelier_clients.compare_measurements_same_person':
    'Solo se pueden comparar medidas de la misma persona.',
  'errors.atelier_clients.enter_least_one_measurement': 'Escriba al menos una medida.',
  'errors.atelier_clients.every_measurement_needs_name': 'Cada medida necesita un nombre.',
  'errors.atelier_clients.f_label_lowest_sensible_value_above':
    '{f_label}: el valor mínimo es mayor que el máximo.',
  'errors.atelier_clients.measurements_belong_named_client': 'Las medidas son de un cliente registrado.',
  'errors.atelier_clients.name_template': 'Dé un nombre a la plantilla.',
  'errors.atelier_clients.say_whose_measurements_these_example_self':
    'Diga de quién son estas medidas, por ejemplo «Titular» o «Hija».',
  'errors.atelier_clients.template_needs_least_one_measurement':
    'Una plantilla necesita al menos una medida.',
  'errors.atelier_clients.two_measurements_one_template_same_name':
    'Dos medidas de una plantilla no pueden tener el mismo nombre.',
  'errors.fashion.task_belongs_someone_else': 'Esa tarea es de otra persona.',
  'errors.fashion_reminders.message_needs_some_words': 'El mensaje necesita algún texto.',
  'errors.fashion_reminders.write_message': 'Escriba un mensaje.',
  'errors.materials.choose_what_kind_material': 'Elija qué tipo de material es.',
  'errors.materials.how_long_roll': 'Escriba cuánto mide el rollo.',
  'errors.materials.material_not_kept_roll': 'Este material no se lleva por rollos.',
  'errors.materials.not_enough_p_name_rolls_available':
    'No hay suficiente {p_name} en los rollos: {picked} disponibles.',
  'errors.materials.there_already_roll_roll_no': 'Ya hay un rollo {roll_no}.',
  'errors.equipment.choose_what_kind_equipment': 'Elija qué tipo de equipo es.',
  'errors.equipment.bought_on_account': 'Se compró a crédito, así que su proveedor no se puede cambiar.',
  'errors.equipment.how_many_litres': 'Escriba cuántos litros.',
  'errors.equipment.meter_already_reads_run_hours': 'El contador ya marca {run_hours}.',
  'errors.equipment.name_already_down_under_repair_no':
    '{a_name} ya está parada, con la reparación {repair_no}.',
  'errors.equipment.repair_no_closed': 'La reparación {repair_no} está cerrada.',
  'errors.equipment.say_how_often_every_so_many':
    'Diga cada cuánto: cada tantos días, o cada tantas horas de uso.',
  'errors.equipment.what_did_cost': 'Escriba cuánto costó.',
  'errors.equipment.owed_to_whom': 'Elija el proveedor al que se debe.',
  'errors.equipment.serviced_meanwhile':
    'Otra persona ha registrado esta revisión entretanto. Si la suya es otra, cierre esto y ábralo de nuevo.',
  'errors.equipment.what_service': 'Diga qué revisión es.',
  'errors.equipment.what_wrong': 'Diga qué está mal.',
  'errors.production.already_closed': 'Esto ya está cerrado.',
  'errors.production.batch_b_status':
    'Este lote está {b_status, select, completed {terminado} other {cancelado}}.',
  'errors.production.batch_completed_after_finishing_quality':
    'Un lote se termina después del acabado o del control de calidad.',
  'errors.production.batch_moves_forward_rework_logged_instead':
    'Un lote solo avanza. Registre una corrección.',
  'errors.production.batch_no_b_status':
    'El lote {batch_no} está {b_status, select, completed {terminado} other {cancelado}}.',
  'errors.production.bill_materials_needs_least_one_material':
    'Una lista de materiales necesita al menos un material.',
  'errors.production.cost_too_large':
    'Eso suma un importe demasiado grande. Revise las cantidades y los precios.',
  'errors.production.count_least_one_good_piece_cancel':
    'Cuente al menos una pieza buena, o cancele el lote.',
  'errors.production.count_what_made_complete_batch': 'Cuente lo que se hizo para terminar el lote.',
  'errors.production.every_material_needs_quantity': 'Cada material necesita una cantidad.',
  'errors.production.material_cannot_contain_style_used_make':
    'Un material no puede contener el modelo que se hace con él.',
  'errors.production.material_not_gone_batch': 'Ese material no ha entrado en este lote.',
  'errors.production.nothing_been_cut_batch_yet': 'Aún no se ha cortado nada para este lote.',
  'errors.production.only_onhand_still_batch': 'En el lote solo quedan {onHand}.',
  'errors.production.plan_least_one_piece': 'Planifique al menos una pieza.',
  'errors.production.size_not_in_style':
    'Este modelo no existe en {size}. Añada primero esa talla al producto.',
  'errors.production.stock_not_counted':
    'No se lleva la cuenta de las existencias de {name}, así que no pueden entrar piezas terminadas.',
  'errors.production.rework_belongs_batch_order': 'Una corrección es de un lote o de un pedido.',
  'errors.production.say_what_wrong': 'Diga qué está mal.',
  'errors.production.there_no_stage_after': 'No hay ninguna etapa después de esta.',
  'errors.rtw.add_what_going': 'Agregue lo que se envía.',
  'errors.rtw.choose_partner_store': 'Elija la tienda que la vende.',
  'errors.rtw.consignment_no_settled': 'La consignación {consignment_no} está liquidada.',
  'errors.rtw.report_taken_back': 'Ese informe ya se anuló.',
  'errors.rtw.each_line_needs_quantity': 'Cada línea necesita una cantidad.',
  'errors.rtw.give_look_name': 'Dé un nombre al conjunto.',
  'errors.rtw.how_many': 'Escriba cuántos.',
  'errors.rtw.markdown_cannot_start_before_collection': 'Una rebaja no puede empezar antes que la colección.',
  'errors.rtw.markdown_less_than_100': 'Una rebaja tiene que ser menor que 100%.',
  'errors.rtw.more_than_pre_order_comes': 'Eso es más de lo que suma la reserva.',
  'errors.rtw.less_than_paid': 'Eso es menos que el anticipo ya pagado. Cancele la reserva y tome una nueva.',
  'errors.rtw.name_collection': 'Dé un nombre a la colección.',
  'errors.rtw.not_arrived_yet': 'Aún no ha llegado.',
  'errors.rtw.only_partner_product_name_partner': 'En la tienda solo hay {with_partner} de {product_name}.',
  'errors.rtw.pre_order_needs_named_client_call':
    'Una reserva necesita un cliente registrado a quien llamar.',
  'errors.rtw.preorder_no_closed': 'La reserva {preorder_no} está cerrada.',
  'errors.rtw.say_why': 'Diga por qué.',
  'errors.rtw.two_markdowns_start_same_day': 'Dos rebajas empiezan el mismo día.',
  'errors.workforce.already_started': 'Esta tarea ya se empezó.',
  'errors.workforce.commission_between_0_100': 'Una comisión es un porcentaje entre 0 y 100.',
  'errors.workforce.full_name_already_open_tasks_open':
    '{full_name} ya tiene {open, plural, one {# tarea abierta} other {# tareas abiertas}}, de un máximo de {limit}.',
  'errors.workforce.more_than_planned':
    'Piezas planificadas: {planned, number}. A cada uno se le pagan las piezas de su propia tarea.',
  'errors.workforce.pieces_already_given':
    'En esta etapa ya se dieron {given, number} de {planned, number} piezas: {names}. A cada uno se le pagan las piezas de su propia tarea.',
  'errors.workforce.how_much_comes_back_each_payroll': 'Escriba cuánto se devuelve en cada nómina.',
  'errors.workforce.adjustment_stays':
    'Una nómina ya lo liquidó. Registre un bono o una deducción por la diferencia.',
  'errors.workforce.open_your_shift_before_paying_out': 'Abra su turno antes de pagar en efectivo.',
  'errors.workforce.open_your_shift_before_paying_wages': 'Abra su turno antes de pagar sueldos en efectivo.',
  'errors.workforce.paid_run_stays_record': 'Una nómina pagada queda registrada.',
  'errors.workforce.period_already_been_paid_run_no': 'Este período ya se pagó, en {run_no}.',
  'errors.workforce.period_ends_before_starts': 'El período termina antes de empezar.',
  'errors.workforce.rate_cannot_negative': 'Una tarifa no puede ser negativa.',
  'errors.workforce.run_no_already_run_status':
    '{run_no} ya está {run_status, select, posted {pagada} other {descartada}}.',
  'errors.workforce.someone_cannot_supervise_themselves': 'Nadie puede supervisarse a sí mismo.',
  'errors.workforce.stage_already_rate_garment': 'Esa etapa ya tiene una tarifa para esta prenda.',
  'errors.workforce.task_closed': 'Esta tarea está cerrada.',
  'errors.workforce.task_one_garment_one_batch': 'Una tarea es para una prenda o un lote.',
  'errors.workforce.which_stage': 'Elija qué etapa.',
  'errors.hr.cannot_forget_yourself': 'No puede borrar su propia ficha.',
  'errors.hr.choose_a_working_day': 'Elija al menos un día laborable.',
  'errors.hr.date_format': 'Escriba la fecha como AAAA-MM-DD ({field}).',
  'errors.hr.department_exists': 'Ya hay un departamento llamado {name}.',
  'errors.hr.department_has_people':
    '{count, plural, one {# persona sigue en este departamento. Pásela antes a otro.} other {# personas siguen en este departamento. Páselas antes a otro.}}',
  'errors.hr.department_not_its_own_parent': 'Un departamento no puede formar parte de sí mismo.',
  'errors.hr.document_file_missing': 'Este archivo no está en este equipo. Ábralo donde se subió.',
  'errors.hr.document_kind': 'Elija qué tipo de documento es.',
  'errors.hr.document_too_big': 'El documento supera los 10 MB.',
  'errors.hr.document_type': 'Suba un PDF, un documento de Word o una imagen PNG, JPEG o WebP.',
  'errors.hr.employee_no_taken': 'El número de empleado {employee_no} ya está en uso.',
  'errors.hr.employment_type': 'Elija uno de los tipos de empleo.',
  'errors.hr.event_kind': 'Elija qué tipo de suceso es.',
  'errors.hr.forget_only_former': 'Solo se puede borrar la ficha de alguien que ya no trabaja aquí.',
  'errors.hr.import_bad_amount': 'No se pudo leer el importe de la columna {column}.',
  'errors.hr.import_bad_date': 'No se pudo leer una fecha. Use AAAA-MM-DD o DD/MM/AAAA.',
  'errors.hr.import_needs_name': 'La hoja necesita una columna con el nombre completo de cada persona.',
  'errors.hr.import_number_of_other':
    '{name} tiene el número {number} y {known} tiene el {theirs}, que las hojas de cálculo escriben igual. Si son la misma persona, cambie antes el nombre en la ficha del empleado. Si no, dé otro número a {name}.',
  'errors.hr.import_only_name':
    'Esta fila solo tiene el nombre «{name}». Bórrela si es un título, o dé un número a la persona.',
  'errors.hr.import_row_no_name': 'Esta fila no tiene nombre.',
  'errors.hr.name_the_department': 'Dé un nombre al departamento.',
  'errors.hr.name_the_employee': 'Escriba el nombre de la persona.',
  'errors.hr.pay_model': 'Elija sueldo, por hora, comisión, pago por pieza o combinado.',
  'errors.hr.say_why': 'Diga por qué.',
  'errors.hr.working_day_times': 'La jornada tiene que terminar después de empezar.',
  'errors.leave.already_decided':
    '{status, select, approved {Esta solicitud ya está aprobada.} rejected {Esta solicitud ya está rechazada.} other {Esta solicitud se canceló.}}',
  'errors.leave.decide_in_approvals': 'Esta solicitud se decide en Aprobaciones.',
  'errors.leave.ends_before_starts': 'Una ausencia no puede terminar antes de empezar.',
  'errors.leave.half_day_one_day': 'Medio día es de un solo día.',
  'errors.leave.holiday_exists': 'Ya hay un feriado el {date}.',
  'errors.leave.how_many_days': 'Escriba cuántos días.',
  'errors.leave.name_the_holiday': 'Dé un nombre al feriado.',
  'errors.leave.name_the_type': 'Dé un nombre al tipo de ausencia.',
  'errors.leave.no_working_days': 'No hay ningún día laborable en esas fechas.',
  'errors.leave.not_enough':
    'Eso gasta {days, plural, one {# día} other {# días}}, y {left, plural, one {queda #} other {quedan #}}.',
  'errors.leave.not_yours_to_decide': 'Esta solicitud no la decide usted.',
  'errors.leave.overlaps': 'Ya hay una ausencia del {from, date} al {to, date}.',
  'errors.leave.started_already': 'Esta ausencia ya empezó, así que no se puede cancelar.',
  'errors.leave.type_exists': 'Ya hay un tipo de ausencia llamado {name}.',
  'errors.payroll.bands_rise': 'Cada tramo de impuesto tiene que terminar por encima del anterior.',
  'errors.payroll.component_exists': 'Ya hay un concepto de pago llamado {name}.',
  'errors.payroll.draft_out_of_date':
    'Algunos trabajos, bonos o adelantos de {run_no} se liquidaron o cambiaron desde que se preparó. Descártela y prepare la nómina otra vez.',
  'errors.payroll.pay_changed':
    'Las horas, ausencias o impuestos de {names} cambiaron desde que se preparó {run_no}. Prepárela otra vez: ninguna nómina posterior paga la diferencia.',
  'errors.payroll.last_band_open': 'El último tramo de impuesto no tiene límite superior.',
  'errors.payroll.more_than_owed': 'Eso es más que los {owed} que aún se deben.',
  'errors.payroll.name_the_component': 'Dé un nombre al concepto de pago.',
  'errors.payroll.open_band_last': 'Solo el último tramo de impuesto puede no tener límite superior.',
  'errors.payroll.percent_too_high': 'Un porcentaje puede ser como máximo 100.',
  'errors.payroll.rate_between_0_100': 'Una tasa de impuesto está entre 0 y 100%.',
  'errors.payroll.rules_need_a_band': 'Las reglas fiscales necesitan al menos un tramo.',
  'errors.payroll.waiting_for_approval': 'Esta nómina espera aprobación.',
  'errors.performance.not_own_feedback': 'No puede hacerse comentarios a sí mismo.',
  'errors.performance.not_own_reviewer': 'Nadie puede evaluarse a sí mismo.',
  'errors.performance.review_moved_on': 'Esta evaluación ya avanzó y no se puede cambiar.',
  'errors.performance.review_not_complete': 'Esta evaluación aún no está terminada.',
  'errors.recruitment.already_hired': 'Este candidato ya se contrató.',
  'errors.recruitment.hire_with_hire': 'Use «Contratar» para incorporar a alguien.',
  'errors.recruitment.name_the_applicant': 'Escriba el nombre del candidato.',
  'errors.recruitment.name_the_job': 'Dé un título al puesto.',
  'errors.recruitment.salary_range': 'El sueldo máximo es menor que el mínimo.',
  'errors.recruitment.stage': 'Elija una de las etapas.',
  'errors.staff.clocking_out_come_after_clocking': 'La salida tiene que ser posterior a la entrada.',
  'errors.staff.commission_percentage_between_0_100': 'Una comisión es un porcentaje entre 0 y 100.',
  'errors.staff.pin_does_not_belong_anybody': 'Ese PIN no es de nadie.',
  'errors.staff.say_why_hours_being_changed': 'Diga por qué se cambian las horas.',
  'errors.staff.there_nothing_list': 'No hay nada en la lista.',
  'errors.staff.you_already_clocked': 'Ya marcó su entrada.',
  'errors.staff.you_not_clocked': 'No ha marcado su entrada.',
  'errors.woo.add_api_keys_first': 'Agregue antes las claves de API de la tienda.',
  'errors.woo.add_woocommerce_api_keys_connection_first':
    'Agregue antes a la conexión las claves de API de la tienda.',
  'errors.woo.another_store':
    'La dirección nueva lleva a otra tienda, que necesita su propia conexión. Vuelva a poner la anterior, o desconecte esta.',
  'errors.woo.choose_least_one_order_status_counts':
    'Elija al menos un estado en el que un pedido cuente como vendido.',
  'errors.woo.conflict_already_been_settled': 'Este conflicto ya está resuelto.',
  'errors.woo.connection_nobody_act_save_again_while':
    'La conexión no tiene a nadie que actúe por ella. Guárdela otra vez con la sesión iniciada.',
  'errors.woo.give_connection_name': 'Dé un nombre a la conexión.',
  'errors.woo.leave_username_password_out_address': 'Quite el usuario y la contraseña de la dirección.',
  'errors.woo.not_web_address_should_look_like':
    'Eso no es una dirección web. Debería ser como https://tienda.example.com.',
  'errors.woo.only_job_stopped_set_aside': 'Solo se puede apartar una tarea detenida.',
  'errors.woo.only_job_stopped_tried_again': 'Solo se puede reintentar una tarea detenida.',
  'errors.woo.order_number_currency_but_till_counts':
    'El pedido {number} está en {currency}, pero la caja cuenta en {currency2}.',
  'errors.woo.person_who_set_up_connection_been':
    'La persona que configuró esta conexión está desactivada. Guárdela otra vez como otra persona.',
  'errors.woo.person_who_set_up_connection_no':
    'La persona que configuró esta conexión ya no existe. Guárdela otra vez como otra persona.',
  'errors.woo.public_webhook_address_must_use_https': 'La dirección pública debe usar https.',
  'errors.woo.public_webhook_address_not_web_address': 'La dirección pública no es una dirección web.',
  'errors.woo.sku_taken_on_website':
    'El sitio web usa el SKU {sku} para otra cosa, como una variante o un paquete. Dé otro SKU a uno de los dos.',
  'errors.woo.turn_webhooks_enter_public_https_address':
    'Active antes los webhooks y escriba la dirección https pública.',
  'errors.woo.website_must_use_https_keys_never':
    'El sitio web debe usar https, para que las claves no viajen sin protección.',
  'errors.ai.proposal_expired': 'Ese borrador venció. Pídalo otra vez al asistente si todavía lo quiere.',
  'errors.ai.brief_not_allowed': 'Su rol no configura el resumen de la mañana.',
  'errors.ai.brief_off': 'El resumen de la mañana está desactivado.',
  'errors.ai.brief_other_device':
    'El resumen de la mañana se envía desde otra caja. Envíelo desde allí, o desactívelo y actívelo otra vez aquí.',
  'errors.ai.allowance_used': 'Las preguntas de este mes se agotaron. Se renuevan el mes que viene.',
  'errors.ai.busy': 'El asistente está ocupado en este momento. Vuelva a intentarlo en un minuto.',
  'errors.ai.busy_here': 'El asistente todavía está respondiendo aquí. Espere, o deténgalo antes.',
  'errors.ai.chat_off':
    'Las preguntas al asistente están desactivadas en este negocio. Un propietario o administrador las activa en Configuración › Asistente de IA.',
  'errors.ai.conversation_not_found': 'No se encontró esa conversación.',
  'errors.ai.failed': 'El asistente no pudo responder. Vuelva a intentarlo.',
  'errors.ai.findings_off':
    'Los hallazgos están desactivados en este negocio. Actívelos en Configuración › Asistente de IA.',
  'errors.ai.insight_not_found': 'Ese hallazgo ya no está.',
  'errors.ai.not_enabled': 'El asistente no está activado en este negocio.',
  'errors.ai.offline': 'El asistente necesita internet, y esta caja no tiene conexión.',
  'errors.ai.proposal_decided': 'Ese borrador ya se aprobó o se descartó.',
  'errors.ai.proposal_not_allowed': 'Su rol no aprueba este tipo de borrador. Pídalo a quien pueda.',
  'errors.ai.proposal_not_found': 'Ese borrador ya no está.',
  'errors.ai.proposal_interrupted':
    'Una aprobación anterior de este borrador se interrumpió. Abra la pantalla para ver si se completó.',
  'errors.ai.module_off': 'Active antes el módulo «{module}», en Configuración › Módulos.',
  'errors.ai.no_relay':
    'Esta caja no está conectada al servicio en la nube de Zorvaline, que escribe las respuestas del asistente.',
  'errors.ai.service_off': 'El asistente no está disponible en este momento.',
  'errors.ai.step_failed': 'No se pudo consultar',
  'errors.ai.step_looking': 'Consultando cifras…',
  'errors.ai.step_refused': 'Su rol no muestra esto',
  'errors.ai.too_long':
    'Eso necesitó más consultas de las que permite una pregunta. Pregunte por una parte más pequeña.',
};
