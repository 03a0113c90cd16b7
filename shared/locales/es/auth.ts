/*
 * Supplies the Spanish wording for signing in, opening a business and the automatic sign-out after
 * a period without activity. It is pure data, looked up by key, so the order of entries has no
 * effect and related texts need not stand together. Keys and slot names stay in English and must
 * match what the program asks for; only the values are translated. The texts address the reader
 * formally, as "usted", and new ones should do the same.
 */
import type { Texts } from '../texts.ts';

/**
 * Slots, plural blocks and tags must survive translation intact. In the idle warning, 1 second
 * gives "<num>1</num> segundo" and 20 gives "<num>20</num> segundos", so whatever displays it has
 * to handle the num tags. A digit count of 0 takes the plural form, "0 dígitos escritos". In the
 * sync hints only the part about the tills is plural: 3 gives "Este negocio tiene 3 cajas", and
 * the rest of the sentence follows outside the block. The username hint quotes the label «Entrar
 * con un código de negocio», so it must change whenever that label does.
 */
export const auth: Texts = {
  'auth.idle.body':
    'Hace un rato que nadie toca nada. La sesión se cerrará en {seconds, plural, one {<num>#</num> segundo} other {<num>#</num> segundos}}.',
  'auth.login.username': 'Usuario',
  'auth.login.password': 'Contraseña',
  'auth.login.sign_in': 'Iniciar sesión',
  'auth.workspace.starting': 'Iniciando Zorvaline…',
  'auth.login.use_password': 'Usar usuario y contraseña',
  'auth.login.use_pin': 'Usar un PIN',
  'auth.login.no_pin_yet':
    'Aquí nadie tiene PIN todavía. Inicie sesión y asigne uno a cada persona en Configuración › Usuarios y roles; entonces aparecerá aquí el teclado para el PIN.',
  'auth.login.digits_entered': '{count, plural, one {# dígito escrito} other {# dígitos escritos}}',
  'auth.login.delete_digit': 'Borrar el último dígito',
  'auth.org.code': 'Código del negocio',
  'auth.org.code_placeholder': 'Código',
  'auth.login.code': 'Código de su aplicación de autenticación',
  'auth.login.code_hint': 'Seis dígitos. Cambia cada treinta segundos.',
  'auth.login.forgot': '¿Olvidó su PIN o contraseña?',
  'auth.login.fingerprint_reason': 'iniciar sesión en Zorvaline como {name}',
  'auth.login.clock': 'Marcar entrada o salida',
  'auth.login.forgot_staff':
    'Pida uno nuevo a un administrador o al propietario: Configuración › Usuarios y roles, su nombre, y luego Contraseña o PIN.',
  'auth.login.forgot_owner':
    'Si es el propietario y no tiene a quién pedírselo, el soporte de Zorvaline puede enviar una contraseña nueva al negocio. Tenga a mano el código del negocio.',
  'auth.login.forgot_support': 'Contactar con el soporte de Zorvaline',
  'auth.org.signed_in_code': 'Código del negocio {code}',
  'auth.workspace.signed_in_to': 'Sesión iniciada en {business}',
  'auth.workspace.switch': 'Cambiar de negocio',
  'auth.sign_in.caption_number': 'Texto {number} de {total}',
  'auth.sign_in.slide_number': 'Imagen {number} de {total}',
  'auth.sign_in.slides': 'Imágenes',
  'auth.sign_in.captions': 'Textos',
  'auth.sign_in.previous': 'Anterior',
  'auth.sign_in.next': 'Siguiente',
  'auth.sign_in.pause': 'Pausar',
  'auth.sign_in.play': 'Reproducir',
  'auth.sign_in.links': 'Enlaces',
  'auth.sign_in.language': 'Idioma',
  'auth.workspace.title': 'Entre a su negocio',
  'auth.org.who_lead': 'Ahora identifíquese: su usuario y después su PIN o contraseña.',
  'auth.org.lead': 'Escriba el código del negocio y después su PIN o usuario.',
  'auth.owner_needed.other_code': 'Usar otro código de negocio',
  'auth.org.use_account': '¿Es el propietario? Entre con su cuenta de Zorvaline',
  'auth.workspace.handoff_expired':
    'Ese enlace ya se usó o ha vencido. Inicie sesión con su correo y contraseña; si acaba de registrarse, confirme antes su correo.',
  'auth.workspace.handoff_failed':
    'No se pudo abrir su negocio desde ese enlace. Inicie sesión con su correo y contraseña; si acaba de registrarse, confirme antes su correo.',
  'auth.workspace.email': 'Correo del negocio',
  'auth.workspace.password': 'Contraseña',
  'auth.workspace.code': 'Código de verificación',
  'auth.workspace.code_hint':
    'El código de seis dígitos de su aplicación de autenticación, o un código de recuperación.',
  'auth.workspace.username_hint':
    '¿Le dieron un usuario y una contraseña para la caja? Elija «Entrar con un código de negocio» más abajo.',
  'auth.workspace.submit': 'Continuar',
  'auth.workspace.opening': 'Abriendo su negocio…',
  'auth.org.use_code': 'Entrar con un código de negocio',
  'auth.workspace.forgot': '¿Olvidó su contraseña?',
  'auth.owner_needed.lead':
    'El propietario entra una vez con su cuenta de Zorvaline para traer el negocio desde sus cajas. Después, el personal entra aquí con el código del negocio y su propio PIN o contraseña.',
  'auth.sync_hint.title': '¿Se crearon en una caja?',
  'auth.sync_hint.what_to_do':
    'Las personas creadas en una caja aparecen aquí cuando esta se sincroniza: en la caja, abra Configuración › Sincronización y elija Sincronizar ahora, o pida al propietario que solicite la sincronización de las cajas.',
  'auth.idle.title': '¿Sigue ahí?',
  'auth.idle.sign_out_now': 'Cerrar sesión ahora',
  'auth.idle.stay': 'Mantener la sesión',
  'auth.workspace.sign_out_business': 'Salir de {business}',
  'auth.idle.leaving': 'Cerrando sesión…',
  'auth.idle.leaving_body':
    'Hace un rato que no hay nadie. La pantalla sigue cerrada hasta que termine el cierre de sesión.',
  'auth.idle.signed_out': 'Sesión cerrada',
  'auth.idle.signed_out_body': 'No se tocó nada durante {duration}.',
  'auth.login.clear': 'Borrar',
  'auth.owner_needed.title': '{business} aún no está en la web',
  'auth.sync_hint.never':
    '{count, plural, one {Este negocio tiene # caja} other {Este negocio tiene # cajas}}, y no todas han compartido ya sus registros.',
  'auth.sync_hint.last':
    '{count, plural, one {Este negocio tiene # caja} other {Este negocio tiene # cajas}}; la última vez que se compartieron los registros fue {when}.',
  'auth.workspace.lead':
    'Use la cuenta de Zorvaline del propietario del negocio, la del sitio web de Zorvaline.',
  'auth.session.ended': 'La cuenta de {name} se desactivó. Consulte a un administrador.',
};
