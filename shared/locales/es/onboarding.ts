/*
 * Holds the Spanish wording for first-time setup as one flat table from dotted keys to display
 * strings. The texts follow two routes: creating a new business step by step, from language to
 * administrator, or carrying an existing one over, either from an online copy opened with a
 * recovery key or by joining with the business code while one of its tills is open. No logic runs
 * here, so limits quoted in the texts, such as a PIN of 4 to 8 digits or a percentage from 0 to
 * 100, only describe rules and enforce nothing. The type import is erased when compiled and adds
 * no runtime dependency.
 */
import type { Texts } from '../texts.ts';

/**
 * Keys and brace names such as {step} or {device} are identifiers, so translate only the words
 * around them. In existing.lead the plural block picks by count: 0 gives the sentence about online
 * data, 1 gives "otro equipo", and 3 gives "otros 3 equipos", since # prints the number. Without
 * the =0 branch, zero would fall to other and read "otros 0 equipos". The bring_in.where_ texts
 * start with {device} because they continue no_copy_opened, which ends in a colon. Menu paths like
 * "Configuración › Copias de seguridad" recur in several entries, so reword them together.
 * Customers are addressed as usted throughout.
 */
export const onboarding: Texts = {
  'onboarding.branch.default_name': 'Sucursal principal',
  'onboarding.bring_in.looking': 'Buscando las copias en línea de sus cajas…',
  'onboarding.join.title': 'Unirse con el código del negocio',
  'onboarding.bring_in.with_key': 'Usar una clave de recuperación',
  'onboarding.progress': 'Paso {step} de {total}',
  'onboarding.step.language': 'Idioma',
  'onboarding.step.business': 'Negocio',
  'onboarding.step.type': 'Tipo de negocio',
  'onboarding.step.atelier': 'Su taller',
  'onboarding.step.branch': 'Sucursal',
  'onboarding.step.admin': 'Administrador',
  'onboarding.back': 'Atrás',
  'onboarding.continue': 'Continuar',
  'onboarding.finish': 'Terminar',
  'onboarding.language.title': 'Elija su idioma',
  'onboarding.language.description':
    'Lo usan las pantallas, los recibos y los documentos. Cada persona puede elegir después el suyo, y usted puede cambiarlo cuando quiera en Configuración › Idioma y región.',
  'onboarding.language.group': 'Idiomas',
  'onboarding.language.detected': 'Sugerido por este equipo',
  'onboarding.language.machine_note':
    'Las traducciones a idiomas distintos del inglés son automáticas. Puede corregir cualquier texto después en Configuración › Traducciones.',
  'onboarding.business.title': 'Cuéntenos sobre su negocio',
  'onboarding.business.description':
    'Esto aparece en los recibos e informes. Puede cambiarlo después en Configuración.',
  'onboarding.business.name': 'Nombre del negocio',
  'onboarding.business.phone': 'Teléfono',
  'onboarding.business.email': 'Correo',
  'onboarding.business.address': 'Dirección',
  'onboarding.business.country': 'País',
  'onboarding.business.currency': 'Moneda',
  'onboarding.business.search_currencies': 'Buscar monedas…',
  'onboarding.business.no_currency': 'Ninguna moneda coincide',
  'onboarding.business.tax_rate': 'Tasa de impuesto (%)',
  'onboarding.business.tax_inclusive': 'Los precios ya incluyen impuestos',
  'onboarding.business.tax_inclusive_hint': 'Actívelo si el precio del estante es lo que paga el cliente.',
  'onboarding.type.title': '¿Qué tipo de negocio es?',
  'onboarding.type.description':
    'De esto dependen los menús, la pantalla de caja, las palabras que se usan y las funciones activadas.',
  'onboarding.type.menu': 'El menú que tendrá',
  'onboarding.type.included': 'Incluido para {type}: {modules}.',
  'onboarding.type.also_does': 'También hace',
  'onboarding.atelier.title': 'Su taller',
  'onboarding.atelier.description':
    'De lo que hace la casa dependen los menús que tendrá. Todo se puede cambiar después en Configuración › Casa de modas.',
  'onboarding.atelier.what_make': '¿Qué confecciona?',
  'onboarding.atelier.switches_on': 'Activa: {features}.',
  'onboarding.atelier.measure_in': 'Medir en',
  'onboarding.atelier.inches': 'Pulgadas',
  'onboarding.atelier.centimetres': 'Centímetros',
  'onboarding.atelier.deposit': 'Anticipo que se pide en un pedido nuevo (%)',
  'onboarding.atelier.opens': 'El taller abre',
  'onboarding.atelier.closes': 'El taller cierra',
  'onboarding.atelier.pay_model': 'Cómo se paga a los operarios',
  'onboarding.atelier.pay.salary': 'Sueldo',
  'onboarding.atelier.pay.piece_rate': 'Pago por pieza, por etapa o por prenda',
  'onboarding.atelier.pay.commission': 'Comisión sobre las ventas',
  'onboarding.atelier.pay.mixed': 'Una combinación',
  'onboarding.atelier.messaging': 'Escribir a los clientes por',
  'onboarding.atelier.messaging.whatsapp': 'WhatsApp',
  'onboarding.atelier.messaging.sms': 'SMS',
  'onboarding.atelier.messaging.both': 'WhatsApp y SMS',
  'onboarding.atelier.messaging.none': 'Ningún medio',
  'onboarding.atelier.pickup': 'Las prendas solo se entregan cuando están pagadas del todo',
  'onboarding.atelier.pickup_hint': 'Un encargado puede entregar una de todos modos, y queda registrado.',
  'onboarding.branch.title': 'Su primera sucursal',
  'onboarding.branch.description':
    'Cada venta y cada movimiento de existencias pertenecen a una sucursal. Puede agregar más después.',
  'onboarding.branch.name': 'Nombre de la sucursal',
  'onboarding.branch.code': 'Código',
  'onboarding.branch.code_hint': 'Se usa en los números de los documentos',
  'onboarding.branch.sample': 'Cargar datos de ejemplo para este tipo de negocio',
  'onboarding.branch.sample_hint':
    'Productos, clientes y una semana de ventas para explorar. Puede borrarlos después.',
  'onboarding.admin.title': 'Cree el administrador',
  'onboarding.admin.description': 'Esta cuenta puede hacerlo todo, también agregar a otros usuarios.',
  'onboarding.admin.full_name': 'Nombre completo',
  'onboarding.admin.username': 'Usuario',
  'onboarding.admin.password': 'Contraseña',
  'onboarding.admin.password_hint': 'Al menos 6 caracteres',
  'onboarding.admin.confirm': 'Confirmar contraseña',
  'onboarding.admin.mismatch': 'Las contraseñas no coinciden',
  'onboarding.admin.pin': 'PIN rápido',
  'onboarding.bring_in.offer':
    '¿Ya vende con Zorvaline en una caja? Traiga ese negocio en lugar de crear uno nuevo.',
  'onboarding.bring_in.title': 'Traer mi negocio',
  'onboarding.bring_in.opening': 'Abriendo su negocio…',
  'onboarding.bring_in.none': 'Aún no se encontró ninguna copia en línea de sus cajas.',
  'onboarding.bring_in.none_hint':
    'En la caja, abra Configuración › Copias de seguridad, compruebe que las copias en línea están activadas y elija Hacer copia ahora. Después, vuelva a intentarlo aquí.',
  'onboarding.bring_in.lead':
    'Sus productos, personal, clientes y ventas llegan de la copia en línea más reciente de sus cajas. Después, el personal entra con su PIN o contraseña de siempre.',
  'onboarding.bring_in.copies': 'Copias en línea encontradas:',
  'onboarding.bring_in.secret': 'Clave de recuperación o frase secreta',
  'onboarding.bring_in.secret_hint':
    'Hasta 10 caracteres. En la caja o el equipo que envía las copias, abra Configuración › Copias de seguridad y elija Mostrar clave de recuperación.',
  'onboarding.bring_in.submit': 'Traer mi negocio',
  'onboarding.bring_in.no_copy_opened':
    'Ninguna de sus copias se abrió con eso. Cada una está protegida con la clave del dispositivo que la envió:',
  'onboarding.bring_in.where_device':
    '{device}: en ese dispositivo, abra Configuración › Copias de seguridad y elija Mostrar clave de recuperación.',
  'onboarding.bring_in.where_passphrase':
    '{device}: protegida con la frase secreta de las copias del negocio, definida allí en Configuración › Copias de seguridad.',
  'onboarding.bring_in.where_reinstalled':
    '{device}: hecha en este equipo antes de volver a instalar Zorvaline. Su clave se perdió con aquella instalación; la que este equipo muestra ahora es nueva y no la abre.',
  'onboarding.bring_in.join_instead': 'Unirse con el código del negocio',
  'onboarding.bring_in.join_instead_hint':
    'No hace falta ninguna clave: una de las cajas del negocio que esté abierta envía sus datos a este equipo.',
  'onboarding.join.lead':
    'Escriba el código del negocio y el usuario con la contraseña o el PIN que usa en la caja. Una de las cajas del negocio que esté abierta envía sus datos a este equipo: los mismos productos, personal, clientes y ventas.',
  'onboarding.join.code': 'Código del negocio',
  'onboarding.join.code_hint':
    'Seis dígitos. Se muestran debajo del nombre del negocio, arriba del menú, en cualquiera de sus cajas.',
  'onboarding.join.username': 'Su usuario de la caja',
  'onboarding.join.username_hint':
    'El usuario con el que entra en la caja, no un correo. Debe ser un propietario o administrador: son quienes pueden agregar un equipo.',
  'onboarding.join.password': 'Su contraseña de la caja',
  'onboarding.join.pin': 'Su PIN de la caja',
  'onboarding.join.pin_hint': 'Los 4 a 8 dígitos con los que entra en la caja.',
  'onboarding.join.sign_in_with': 'Entrar con',
  'onboarding.join.kind_password': 'Contraseña',
  'onboarding.join.kind_pin': 'PIN',
  'onboarding.join.who': 'Su contraseña o PIN se comprueba una vez y nunca se guarda en este equipo.',
  'onboarding.join.submit': 'Unirse al negocio',
  'onboarding.join.not_email':
    'Eso es un correo electrónico. Escriba el usuario con el que entra en la caja, el que le dio un administrador.',
  'onboarding.join.checking': 'Comprobando…',
  'onboarding.join.waiting_title': 'Esperando a que las cajas de {business} envíen los datos',
  'onboarding.join.waiting_hint':
    'Deje Zorvaline abierto en una de sus cajas que ya funcione. Suele tardar menos de un minuto.',
  'onboarding.join.no_till_open':
    'Ninguna caja de {business} ha estado en línea en los últimos minutos. Abra Zorvaline en una caja que ya funcione y déjelo abierto: enviará los datos en menos de un minuto.',
  'onboarding.join.offline':
    'Este equipo no puede conectarse con Zorvaline en este momento. Sigue intentándolo.',
  'onboarding.join.waiting': 'Sesión iniciada como {person}. Esperando…',
  'onboarding.join.opening': 'Abriendo los datos de {business}…',
  'onboarding.join.refused': 'La caja rechazó la solicitud.',
  'onboarding.join.expired':
    'Ninguna caja de {business} respondió a tiempo. Abra Zorvaline en una de sus cajas y vuelva a intentarlo.',
  'onboarding.join.from_tills': 'Traer los datos de nuestras cajas',
  'onboarding.business.tax_rate_hint': '0 si no cobra impuestos',
  'onboarding.atelier.feature.atelier': 'pedidos a medida y medidas',
  'onboarding.atelier.feature.production': 'lotes de producción',
  'onboarding.admin.pin_hint':
    'De 4 a 8 dígitos para entrar rápido en la caja; también aprueba reembolsos y anulaciones (opcional)',
  'onboarding.existing.title': 'Este negocio ya está en Zorvaline',
  'onboarding.existing.lead':
    '{count, plural, =0 {Sus cajas guardan sus datos en línea.} one {Ya hay otro equipo que vende con él.} other {Ya hay otros # equipos que venden con él.}} Tráigalo, y este equipo continuará con los mismos productos, personal, clientes y ventas.',
  'onboarding.business.name_placeholder': 'p. ej. Tienda La Esquina',
  'onboarding.bring_in.where_web':
    '{device}: la versión web. Inicie sesión allí, abra Configuración › Copias de seguridad y elija Mostrar clave de recuperación.',
  'onboarding.problem.two_characters': 'Use al menos 2 caracteres',
  'onboarding.problem.currency': 'Elija una moneda',
  'onboarding.problem.percentage': 'Use un número de 0 a 100',
  'onboarding.problem.branch_code': 'Dé a la sucursal un código corto',
  'onboarding.admin.username_hint': 'Letras, dígitos, puntos, guiones y guiones bajos',
};
