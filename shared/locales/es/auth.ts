import type { Texts } from '../texts.ts';

export const auth: Texts = {
  'auth.idle.body':
    'No se ha tocado nada desde hace un rato. Esta pantalla cierra la sesión en {seconds, plural, one {<num>#</num> segundo} other {<num>#</num> segundos}}.',
  'auth.login.username': 'Nombre de usuario',
  'auth.login.password': 'Contraseña',
  'auth.login.sign_in': 'Entrar',
  'auth.login.use_password': 'Usar nombre de usuario y contraseña',
  'auth.login.use_pin': 'Usar un PIN',
  'auth.login.no_pin_yet':
    'Nadie tiene todavía un PIN aquí. Entre, dé uno a cada persona en Personal › Usuarios y roles, y el teclado numérico aparecerá aquí.',
  'auth.login.digits_entered': '{count, plural, one {# cifra introducida} other {# cifras introducidas}}',
  'auth.login.delete_digit': 'Borrar la última cifra',
  'auth.login.code': 'Código de su aplicación de autenticación',
  'auth.login.code_hint': 'Seis cifras. Cada treinta segundos aparece uno nuevo.',
  'auth.login.forgot': '¿Ha olvidado su PIN o su contraseña?',
  'auth.login.clock': 'Fichar entrada o salida',
  'auth.login.forgot_staff':
    'Pida uno nuevo a un encargado o al propietario: Personal › Usuarios y roles, su nombre y luego Contraseña o PIN.',
  'auth.login.forgot_owner':
    'Si es el propietario y no tiene a quién preguntar: la asistencia de Zorvaline puede enviar al negocio una contraseña nueva. Tenga a mano su código de negocio.',
  'auth.login.forgot_support': 'Contactar con la asistencia de Zorvaline',
  'auth.sign_in.caption_number': 'Leyenda {number} de {total}',
  'auth.sign_in.slide_number': 'Imagen {number} de {total}',
  'auth.sign_in.slides': 'Imágenes',
  'auth.sign_in.captions': 'Leyendas',
  'auth.sign_in.previous': 'Anterior',
  'auth.sign_in.next': 'Siguiente',
  'auth.sign_in.pause': 'Pausa',
  'auth.sign_in.play': 'Reproducir',
  'auth.sign_in.links': 'Enlaces',
  'auth.sign_in.language': 'Idioma',
  'auth.idle.title': '¿Sigue ahí?',
  'auth.idle.sign_out_now': 'Cerrar sesión ahora',
  'auth.idle.stay': 'Seguir conectado',
  'auth.idle.leaving': 'Cerrando sesión…',
  'auth.idle.leaving_body':
    'No había nadie desde hace un rato. La pantalla sigue cerrada hasta que termine el cierre de sesión.',
  'auth.idle.signed_out': 'Sesión cerrada',
  'auth.idle.signed_out_body': 'No se tocó nada durante {duration}.',
  'auth.login.clear': 'Borrar',
  'auth.session.ended': 'La cuenta de {name} se ha desactivado. Pida ayuda a un administrador.',
};
