import type { Texts } from '../texts.ts';

export const auth: Texts = {
  'auth.idle.body':
    'Nada foi tocado há algum tempo. Este ecrã termina a sessão dentro de {seconds, plural, one {<num>#</num> segundo} other {<num>#</num> segundos}}.',
  'auth.login.username': 'Nome de utilizador',
  'auth.login.password': 'Palavra-passe',
  'auth.login.sign_in': 'Entrar',
  'auth.login.use_password': 'Usar nome de utilizador e palavra-passe',
  'auth.login.use_pin': 'Usar antes um PIN',
  'auth.login.no_pin_yet':
    'Ainda ninguém tem um PIN aqui. Entre, dê um a cada pessoa em Equipa › Utilizadores e funções, e o teclado numérico aparece aqui.',
  'auth.login.digits_entered':
    '{count, plural, one {# algarismo introduzido} other {# algarismos introduzidos}}',
  'auth.login.delete_digit': 'Apagar o último algarismo',
  'auth.login.code': 'Código da sua aplicação de autenticação',
  'auth.login.code_hint': 'Seis algarismos. Aparece um novo a cada trinta segundos.',
  'auth.login.forgot': 'Esqueceu-se do PIN ou da palavra-passe?',
  'auth.login.clock': 'Marcar entrada ou saída',
  'auth.login.forgot_staff':
    'Peça um novo a um gerente ou ao proprietário: Equipa › Utilizadores e funções, o seu nome e depois Palavra-passe ou PIN.',
  'auth.login.forgot_owner':
    'Para o proprietário, sem mais ninguém a quem pedir: o apoio da Zorvaline pode enviar ao negócio uma nova palavra-passe. Tenha o código do negócio à mão.',
  'auth.login.forgot_support': 'Contactar o apoio da Zorvaline',
  'auth.sign_in.caption_number': 'Legenda {number} de {total}',
  'auth.sign_in.slide_number': 'Imagem {number} de {total}',
  'auth.sign_in.slides': 'Imagens',
  'auth.sign_in.captions': 'Legendas',
  'auth.sign_in.previous': 'Anterior',
  'auth.sign_in.next': 'Seguinte',
  'auth.sign_in.pause': 'Pausa',
  'auth.sign_in.play': 'Reproduzir',
  'auth.sign_in.links': 'Ligações',
  'auth.sign_in.language': 'Idioma',
  'auth.idle.title': 'Ainda aí está?',
  'auth.idle.sign_out_now': 'Terminar sessão agora',
  'auth.idle.stay': 'Continuar com a sessão aberta',
  'auth.idle.leaving': 'A terminar a sessão…',
  'auth.idle.leaving_body':
    'Não esteve aqui ninguém durante algum tempo. O ecrã fica fechado até a sessão terminar.',
  'auth.idle.signed_out': 'Sessão terminada',
  'auth.idle.signed_out_body': 'Nada foi tocado durante {duration}.',
  'auth.login.clear': 'Limpar',
  'auth.session.ended': 'A conta de {name} foi desativada. Fale com um administrador.',
};
