/*
 * Supplies the European Portuguese wording for getting into a business: opening it with an account
 * or a business code, signing in with a password or PIN, and being signed out when idle. It is a
 * flat map of data, with no logic of its own. Some values are fixed sentences, while others are
 * ICU patterns with named slots or plural branches. The same Texts type annotates maps with
 * different sets of keys, so it does not by itself report a key that one language leaves out.
 */
import type { Texts } from '../texts.ts';

/**
 * Some texts quote others: auth.workspace.username_hint repeats the label in auth.org.use_code
 * word for word, so change both together. In plurals, 1 gives "1 algarismo introduzido" and 4
 * gives "4 algarismos introduzidos"; for 0, CLDR picks one under pt but other under pt-PT, so the
 * locale tag decides. In auth.sync_hint.last the plural covers just the opening clause, and {when}
 * follows outside it, so it appears whichever branch is chosen. The reason in fingerprint_reason
 * starts in lower case and has no full stop, unlike the full sentences around it.
 */
export const auth: Texts = {
  'auth.idle.body':
    'Nada foi tocado há algum tempo. Este ecrã termina a sessão dentro de {seconds, plural, one {<num>#</num> segundo} other {<num>#</num> segundos}}.',
  'auth.login.username': 'Nome de utilizador',
  'auth.login.password': 'Palavra-passe',
  'auth.login.sign_in': 'Entrar',
  'auth.workspace.starting': 'A iniciar o Zorvaline…',
  'auth.login.use_password': 'Usar nome de utilizador e palavra-passe',
  'auth.login.use_pin': 'Usar antes um PIN',
  'auth.login.no_pin_yet':
    'Ainda ninguém tem um PIN aqui. Entre, dê um a cada pessoa em Definições › Utilizadores e funções, e o teclado numérico aparece aqui.',
  'auth.login.digits_entered':
    '{count, plural, one {# algarismo introduzido} other {# algarismos introduzidos}}',
  'auth.login.delete_digit': 'Apagar o último algarismo',
  'auth.org.code': 'Código do negócio',
  'auth.org.code_placeholder': 'Código',
  'auth.login.code': 'Código da sua aplicação de autenticação',
  'auth.login.code_hint': 'Seis algarismos. Aparece um novo a cada trinta segundos.',
  'auth.login.forgot': 'Esqueceu-se do PIN ou da palavra-passe?',
  'auth.login.fingerprint_reason': 'entrar no Zorvaline como {name}',
  'auth.login.clock': 'Marcar entrada ou saída',
  'auth.login.forgot_staff':
    'Peça um novo a um administrador ou ao proprietário: Definições › Utilizadores e funções, o seu nome e depois Palavra-passe ou PIN.',
  'auth.login.forgot_owner':
    'Para o proprietário, sem mais ninguém a quem pedir: o apoio da Zorvaline pode enviar ao negócio uma nova palavra-passe. Tenha o código do negócio à mão.',
  'auth.login.forgot_support': 'Contactar o apoio da Zorvaline',
  'auth.org.signed_in_code': 'Código do negócio {code}',
  'auth.workspace.signed_in_to': 'Ligado a {business}',
  'auth.workspace.switch': 'Mudar de negócio',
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
  'auth.workspace.title': 'Entrar no seu negócio',
  'auth.org.who_lead':
    'Agora entre com os seus dados: o nome de utilizador e depois o PIN ou a palavra-passe.',
  'auth.org.lead': 'Escreva o código do negócio e depois o seu PIN ou nome de utilizador.',
  'auth.owner_needed.other_code': 'Usar outro código de negócio',
  'auth.org.use_account': 'É o proprietário? Entre com a sua conta Zorvaline',
  'auth.workspace.handoff_expired':
    'Essa ligação já foi usada ou expirou. Entre com o seu e-mail e a sua palavra-passe — ou confirme primeiro o e-mail, se acabou de se registar.',
  'auth.workspace.handoff_failed':
    'Não foi possível abrir o negócio por essa ligação. Entre com o seu e-mail e a sua palavra-passe — ou confirme primeiro o e-mail, se acabou de se registar.',
  'auth.workspace.email': 'E-mail do negócio',
  'auth.workspace.password': 'Palavra-passe',
  'auth.workspace.code': 'Código de verificação',
  'auth.workspace.code_hint':
    'O código de seis algarismos da sua aplicação de autenticação, ou um código de recuperação.',
  'auth.workspace.username_hint':
    'Deram-lhe um nome de utilizador e uma palavra-passe para a caixa? Escolha “Entrar com um código de negócio” abaixo.',
  'auth.workspace.submit': 'Continuar',
  'auth.workspace.opening': 'A abrir o seu negócio…',
  'auth.org.use_code': 'Entrar com um código de negócio',
  'auth.workspace.forgot': 'Esqueceu-se da palavra-passe?',
  'auth.owner_needed.lead':
    'O proprietário entra uma vez com a sua conta Zorvaline para trazer o negócio das caixas. Depois disso, a equipa entra aqui com o código do negócio e o seu próprio PIN ou palavra-passe.',
  'auth.sync_hint.title': 'Criado numa caixa?',
  'auth.sync_hint.what_to_do':
    'As pessoas criadas numa caixa aparecem aqui quando ela sincroniza: na caixa, abra Definições › Sincronização e escolha Sincronizar agora, ou peça ao proprietário que mande sincronizar as caixas.',
  'auth.idle.title': 'Ainda aí está?',
  'auth.idle.sign_out_now': 'Terminar sessão agora',
  'auth.idle.stay': 'Continuar com a sessão aberta',
  'auth.workspace.sign_out_business': 'Terminar sessão em {business}',
  'auth.idle.leaving': 'A terminar a sessão…',
  'auth.idle.leaving_body':
    'Não esteve aqui ninguém durante algum tempo. O ecrã fica fechado até a sessão terminar.',
  'auth.idle.signed_out': 'Sessão terminada',
  'auth.idle.signed_out_body': 'Nada foi tocado durante {duration}.',
  'auth.login.clear': 'Limpar',
  'auth.owner_needed.title': '{business} ainda não está na Web',
  'auth.sync_hint.never':
    '{count, plural, one {Este negócio tem # caixa} other {Este negócio tem # caixas}}, e nem todas partilharam ainda os seus registos.',
  'auth.sync_hint.last':
    '{count, plural, one {Este negócio tem # caixa} other {Este negócio tem # caixas}}; última partilha de registos: {when}.',
  'auth.workspace.lead': 'Use a conta Zorvaline do proprietário do negócio, a mesma do site da Zorvaline.',
  'auth.session.ended': 'A conta de {name} foi desativada. Fale com um administrador.',
};
