/*
 * Holds the Portuguese wording for first-time setup, from choosing a language through business
 * details, business type, branch and administrator account. Beside that path are texts for two
 * ways to take over an existing business instead of creating one. The `bring_in` messages describe
 * opening an online backup with a recovery key or passphrase, while the `join` messages describe
 * entering a business code and till sign-in, then waiting for an open till to send its records.
 * The table only maps keys to messages; whoever shows them picks the step and fills the braces.
 */
import type { Texts } from '../texts.ts';

/**
 * Limits quoted here, such as 6 password characters, 4 to 8 PIN digits or 0 to 100 percent, are
 * only words: changing them alters no check, so text and validation must move together. The PIN
 * range appears in both `admin.pin_hint` and `join.pin_hint`. In `existing.lead`, `=0` matches
 * exactly zero before plural categories are tried: 0 says the tills keep records online, 1 says
 * another computer, 4 says "Outros 4 computadores", and the closing sentence follows in every
 * case. The `where_*` lines begin with `{device}` because `no_copy_opened` ends in a colon and
 * introduces them.
 */
export const onboarding: Texts = {
  'onboarding.branch.default_name': 'Filial principal',
  'onboarding.bring_in.looking': 'A procurar as cópias de segurança online das suas caixas…',
  'onboarding.join.title': 'Juntar-se com o código do negócio',
  'onboarding.bring_in.with_key': 'Usar uma chave de recuperação',
  'onboarding.progress': 'Passo {step} de {total}',
  'onboarding.step.language': 'Idioma',
  'onboarding.step.business': 'Negócio',
  'onboarding.step.type': 'Tipo de negócio',
  'onboarding.step.atelier': 'O seu ateliê',
  'onboarding.step.branch': 'Filial',
  'onboarding.step.admin': 'Administrador',
  'onboarding.back': 'Voltar',
  'onboarding.continue': 'Continuar',
  'onboarding.finish': 'Concluir a configuração',
  'onboarding.language.title': 'Escolha o seu idioma',
  'onboarding.language.description':
    'É usado nos ecrãs, nos recibos e nos documentos. Cada pessoa pode escolher o seu mais tarde, e pode mudá-lo a qualquer momento em Definições › Idioma e região.',
  'onboarding.language.group': 'Idiomas',
  'onboarding.language.detected': 'Sugerido por este computador',
  'onboarding.language.machine_note':
    'As traduções além do inglês foram feitas por tradução automática. Pode corrigir qualquer texto mais tarde em Definições › Traduções.',
  'onboarding.business.title': 'Fale-nos do seu negócio',
  'onboarding.business.description':
    'Isto aparece nos recibos e nos relatórios. Pode mudá-lo mais tarde nas Definições.',
  'onboarding.business.name': 'Nome do negócio',
  'onboarding.business.phone': 'Telefone',
  'onboarding.business.email': 'E-mail',
  'onboarding.business.address': 'Morada',
  'onboarding.business.country': 'País',
  'onboarding.business.currency': 'Moeda',
  'onboarding.business.search_currencies': 'Pesquisar moedas…',
  'onboarding.business.no_currency': 'Nenhuma moeda corresponde',
  'onboarding.business.tax_rate': 'Taxa de imposto (%)',
  'onboarding.business.tax_inclusive': 'Os preços já incluem imposto',
  'onboarding.business.tax_inclusive_hint': 'Ative isto se o preço na prateleira é o que o cliente paga.',
  'onboarding.type.title': 'Que tipo de negócio é este?',
  'onboarding.type.description':
    'Isto define os seus menus, o aspeto da caixa, as palavras e as funções ativadas.',
  'onboarding.type.menu': 'O menu que vai ter',
  'onboarding.type.included': 'Incluído para {type}: {modules}.',
  'onboarding.type.also_does': 'Também faz',
  'onboarding.atelier.title': 'O seu ateliê',
  'onboarding.atelier.description':
    'O que a casa faz decide que menus tem. Tudo pode ser mudado mais tarde em Definições › Casa de moda.',
  'onboarding.atelier.what_make': 'O que confeciona?',
  'onboarding.atelier.switches_on': 'Ativa {features}.',
  'onboarding.atelier.measure_in': 'Medir em',
  'onboarding.atelier.inches': 'Polegadas',
  'onboarding.atelier.centimetres': 'Centímetros',
  'onboarding.atelier.deposit': 'Sinal pedido numa nova encomenda (%)',
  'onboarding.atelier.opens': 'O ateliê abre',
  'onboarding.atelier.closes': 'O ateliê fecha',
  'onboarding.atelier.pay_model': 'Como são pagos os trabalhadores',
  'onboarding.atelier.pay.salary': 'Salário',
  'onboarding.atelier.pay.piece_rate': 'À peça: por etapa ou por peça de roupa',
  'onboarding.atelier.pay.commission': 'Comissão sobre as vendas',
  'onboarding.atelier.pay.mixed': 'Uma mistura',
  'onboarding.atelier.messaging': 'Contactar clientes por',
  'onboarding.atelier.messaging.whatsapp': 'WhatsApp',
  'onboarding.atelier.messaging.sms': 'SMS',
  'onboarding.atelier.messaging.both': 'WhatsApp e SMS',
  'onboarding.atelier.messaging.none': 'Nenhum meio',
  'onboarding.atelier.pickup': 'A roupa só é entregue quando está totalmente paga',
  'onboarding.atelier.pickup_hint': 'Um gerente pode mesmo assim entregar uma peça, e isso fica registado.',
  'onboarding.branch.title': 'A sua primeira filial',
  'onboarding.branch.description':
    'Cada venda e cada movimento de stock pertence a uma filial. Pode adicionar mais depois.',
  'onboarding.branch.name': 'Nome da filial',
  'onboarding.branch.code': 'Código',
  'onboarding.branch.code_hint': 'Usado nos números dos documentos',
  'onboarding.branch.sample': 'Carregar dados de exemplo para este tipo de negócio',
  'onboarding.branch.sample_hint':
    'Produtos, clientes e uma semana de vendas para explorar. Pode apagá-los mais tarde.',
  'onboarding.admin.title': 'Crie o administrador',
  'onboarding.admin.description': 'Esta conta pode fazer tudo, incluindo adicionar outros utilizadores.',
  'onboarding.admin.full_name': 'Nome completo',
  'onboarding.admin.username': 'Nome de utilizador',
  'onboarding.admin.password': 'Palavra-passe',
  'onboarding.admin.password_hint': 'Pelo menos 6 caracteres',
  'onboarding.admin.confirm': 'Confirmar a palavra-passe',
  'onboarding.admin.mismatch': 'As palavras-passe não coincidem',
  'onboarding.admin.pin': 'PIN rápido',
  'onboarding.bring_in.offer':
    'Já vende com o Zorvaline numa caixa? Traga esse negócio para aqui, em vez de configurar um novo.',
  'onboarding.bring_in.title': 'Trazer o meu negócio',
  'onboarding.bring_in.opening': 'A abrir o seu negócio…',
  'onboarding.bring_in.none': 'Ainda não foi encontrada nenhuma cópia de segurança online das suas caixas.',
  'onboarding.bring_in.none_hint':
    'Na caixa, abra Definições › Cópia de segurança, confirme que as cópias online estão ativadas e escolha Fazer cópia agora. Depois tente aqui de novo.',
  'onboarding.bring_in.lead':
    'Os produtos, a equipa, os clientes e as vendas vêm da cópia de segurança online mais recente das suas caixas. Depois, a equipa entra com o PIN ou a palavra-passe de sempre.',
  'onboarding.bring_in.copies': 'Cópias de segurança online encontradas:',
  'onboarding.bring_in.secret': 'Chave de recuperação ou frase secreta',
  'onboarding.bring_in.secret_hint':
    'Até 10 caracteres. Na caixa ou no computador que envia as cópias, abra Definições › Cópia de segurança e escolha Mostrar a chave de recuperação.',
  'onboarding.bring_in.submit': 'Trazer o meu negócio',
  'onboarding.bring_in.no_copy_opened':
    'Nenhuma das suas cópias abriu com isso. Cada uma está fechada com a chave do dispositivo que a enviou:',
  'onboarding.bring_in.where_device':
    '{device}: nesse dispositivo, abra Definições › Cópia de segurança e escolha Mostrar a chave de recuperação.',
  'onboarding.bring_in.where_passphrase':
    '{device}: fechada com a frase secreta do negócio, definida nesse dispositivo em Definições › Cópia de segurança.',
  'onboarding.bring_in.where_reinstalled':
    '{device}: feita neste computador antes de o Zorvaline ser instalado de novo. A chave perdeu-se com essa instalação; a que este computador mostra agora é nova e não a abre.',
  'onboarding.bring_in.join_instead': 'Juntar-se antes com o código do negócio',
  'onboarding.bring_in.join_instead_hint':
    'Não precisa de chave: uma das caixas do negócio que esteja aberta envia os registos a este computador.',
  'onboarding.join.lead':
    'Escreva o código do negócio e o nome de utilizador e a palavra-passe ou o PIN com que entra na caixa. Uma das caixas do negócio que esteja aberta envia os registos a este computador: os mesmos produtos, equipa, clientes e vendas.',
  'onboarding.join.code': 'Código do negócio',
  'onboarding.join.code_hint':
    'Seis algarismos, debaixo do nome do negócio, no topo do menu de qualquer uma das caixas.',
  'onboarding.join.username': 'O seu nome de utilizador na caixa',
  'onboarding.join.username_hint':
    'O nome de utilizador com que entra na caixa, não um endereço de e-mail. Tem de ser um proprietário ou administrador: só eles podem adicionar um computador.',
  'onboarding.join.password': 'A sua palavra-passe na caixa',
  'onboarding.join.pin': 'O seu PIN na caixa',
  'onboarding.join.pin_hint': 'Os 4 a 8 algarismos com que entra na caixa.',
  'onboarding.join.sign_in_with': 'Entrar com',
  'onboarding.join.kind_password': 'Palavra-passe',
  'onboarding.join.kind_pin': 'PIN',
  'onboarding.join.who':
    'A sua palavra-passe ou o seu PIN é verificado uma vez e nunca fica neste computador.',
  'onboarding.join.submit': 'Juntar-se ao negócio',
  'onboarding.join.not_email':
    'Isso é um endereço de e-mail. Use o nome de utilizador com que entra na caixa, por exemplo o que um administrador lhe deu.',
  'onboarding.join.checking': 'A verificar…',
  'onboarding.join.waiting_title': 'À espera de que as caixas de {business} enviem os registos',
  'onboarding.join.waiting_hint':
    'Deixe o Zorvaline aberto numa das caixas já configuradas. Costuma demorar menos de um minuto.',
  'onboarding.join.no_till_open':
    'Nenhuma das caixas de {business} esteve online nos últimos minutos. Abra o Zorvaline numa caixa já configurada e deixe-o aberto: ela envia os registos num minuto.',
  'onboarding.join.offline': 'Este computador não consegue agora chegar à Zorvaline. Continua a tentar.',
  'onboarding.join.waiting': 'Entrou como {person}. À espera…',
  'onboarding.join.opening': 'A abrir os registos de {business}…',
  'onboarding.join.refused': 'A caixa recusou o pedido.',
  'onboarding.join.expired':
    'Nenhuma caixa de {business} respondeu a tempo. Abra o Zorvaline numa delas e tente de novo.',
  'onboarding.join.from_tills': 'Obter os registos das nossas caixas',
  'onboarding.business.tax_rate_hint': '0 se não cobra imposto',
  'onboarding.atelier.feature.atelier': 'as encomendas por medida e as medidas',
  'onboarding.atelier.feature.production': 'as séries de produção',
  'onboarding.admin.pin_hint':
    '4 a 8 algarismos para entrar depressa na caixa; também aprova reembolsos e anulações (opcional)',
  'onboarding.existing.title': 'Este negócio já está no Zorvaline',
  'onboarding.existing.lead':
    '{count, plural, =0 {As caixas guardam os seus registos online.} one {Outro computador já trabalha com ele.} other {Outros # computadores já trabalham com ele.}} Traga-o para aqui, e este computador continua com os mesmos produtos, equipa, clientes e vendas.',
  'onboarding.business.name_placeholder': 'p. ex. Loja da Esquina',
  'onboarding.bring_in.where_web':
    '{device}: a versão Web. Entre nela, abra Definições › Cópia de segurança e escolha Mostrar a chave de recuperação.',
  'onboarding.problem.two_characters': 'Use pelo menos 2 caracteres',
  'onboarding.problem.currency': 'Escolha uma moeda',
  'onboarding.problem.percentage': 'Use um número de 0 a 100',
  'onboarding.problem.branch_code': 'Dê um código curto à filial',
  'onboarding.admin.username_hint': 'Letras, algarismos, pontos, hífenes e sublinhados',
};
