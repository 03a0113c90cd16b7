/*
 * Supplies the Portuguese wording for a help panel with two sides: a searchable guide and a form
 * for asking support. It is pure data: one flat object maps dotted keys to strings, and nothing
 * here runs, looks up or formats. The guide is built from key families that share a topic id, each
 * with a title, a line of tags and steps numbered from 1. The rest label the panel, the support
 * form and its problem areas. The key is the contract with whatever reads the object, so wording
 * can change freely while a renamed key no longer answers to its old name.
 */
import type { Texts } from '../texts.ts';

/**
 * Keep each topic's steps consecutive from 1: 'help.topic.drawer' runs step.1 to step.5, so a
 * sixth instruction becomes step.6, and removing step.2 means renumbering those after it. Tags are
 * lowercase words separated only by spaces, so a phrase like 'fim do dia' has no boundary of its
 * own; they mix European and Brazilian terms ('telemóvel celular', 'ecrã tela') while the steps
 * keep to European wording. Leave {reference} in 'help.support.sent' untranslated, since it marks
 * where a value belongs. Names in “ ” and paths with › quote on-screen labels, so rewording a
 * label elsewhere makes the step that cites it misleading.
 */
export const help: Texts = {
  'help.title': 'Ajuda',
  'help.tab.guide': 'Como funciona',
  'help.tab.support': 'Pedir ajuda',
  'help.search': 'O que está a tentar fazer?',
  'help.empty.title': 'Não há nada aqui sobre isso',
  'help.manual': 'Abrir o manual do utilizador',
  'help.support.area': 'Que tipo de problema',
  'help.support.subject': 'Em poucas palavras',
  'help.support.contact': 'Como o contactar',
  'help.support.contact_hint': 'Opcional — um número de telefone ou um endereço de e-mail.',
  'help.support.send': 'Enviar ao apoio',
  'help.support.sent': 'Enviado · {reference}',
  'help.support.failed': 'Não foi possível enviar',
  'help.empty.message': 'Tente menos palavras, ou peça ajuda no outro separador, e alguém lhe responde.',
  'help.keys_note':
    'As teclas a que a caixa responde estão escritas nos seus botões, e Ctrl K chega a qualquer ecrã pelo nome.',
  'help.manual_hint':
    'Todas as funções, onde as encontrar e como as usar, passo a passo. Abre o site da Zorvaline.',
  'help.support.intro':
    'Isto vai para quem trata do sistema por si. Fica primeiro escrito neste computador, por isso não se perde numa loja sem ligação e sai assim que houver uma.',
  'help.support.subject_placeholder': 'A impressora de recibos parou depois da atualização',
  'help.support.body': 'O que aconteceu',
  'help.support.body_hint':
    'O que fez, o que esperava, e o que aconteceu em vez disso. A versão e o ecrã onde estava seguem juntos.',
  'help.support.sent_body':
    'Quem trata deste sistema já recebeu, no sino daqui e por e-mail onde estiver configurado.',
  'help.area.broken': 'Algo está avariado',
  'help.area.cannot': 'Não consigo fazer o que preciso',
  'help.area.figure': 'Um número parece errado',
  'help.area.hardware': 'Impressão ou equipamento',
  'help.area.other': 'Outra coisa',
  'help.topic.taking_sale.title': 'Fazer uma venda',
  'help.topic.taking_sale.tags':
    'vender pagar pagamento dinheiro cartão ler código de barras recibo troco carrinho',
  'help.topic.taking_sale.step.1': 'Abra “Caixa”. Se não houver um turno aberto, abra primeiro um com F7.',
  'help.topic.taking_sale.step.2': 'Leia cada artigo, toque no seu quadro, ou prima F1 e escreva o nome.',
  'help.topic.taking_sale.step.3':
    'Toque numa linha do carrinho para a mudar. F2 adiciona um cliente. F6 dá um desconto na venda inteira, se a sua função o permitir.',
  'help.topic.taking_sale.step.4':
    'Prima F8 para pagar, escolha como o cliente paga e, se for em dinheiro, escreva quanto recebe. Prima F8 outra vez e depois toque em “Confirmar”. Com o valor certo em dinheiro, F9 passa logo para “Confirmar”.',
  'help.topic.taking_sale.step.5':
    'Entregue o troco indicado. “Imprimir recibo” imprime-o, e está pronto para o próximo cliente.',
  'help.topic.holding_sale.title': 'Suspender uma venda e voltar a ela',
  'help.topic.holding_sale.tags': 'suspender guardar espera pausar retomar mais tarde',
  'help.topic.holding_sale.step.1':
    'Com os artigos no carrinho, prima F4 ou “Suspender”. O carrinho fica livre para o próximo cliente.',
  'help.topic.holding_sale.step.2': 'Prima F3 ou “Suspensas” para ver as vendas à espera.',
  'help.topic.holding_sale.step.3': 'Toque em “Retomar” para voltar a pôr uma no carrinho.',
  'help.topic.refunds.title': 'Reembolsos, anulações e ofertas',
  'help.topic.refunds.tags':
    'reembolso devolução anular cancelar estornar dinheiro de volta engano grátis oferta',
  'help.topic.refunds.step.1':
    'Para receber artigos de volta, prima F1 na caixa, escreva o número do recibo e prima Enter, ou abra a venda em “Recentes” na caixa ou em “Vendas”. Toque em “Devolver artigos” e indique quantos voltam e porquê.',
  'help.topic.refunds.step.2':
    'Para anular uma venda feita por engano, abra-a e toque em “Anular”. Tanto os reembolsos como as anulações pedem o PIN de um supervisor, que se define em Definições › Supervisores.',
  'help.topic.refunds.step.3':
    'Para oferecer algo, toque na linha na caixa, toque em “Desconto”, escolha “Oferecer” e diga porquê.',
  'help.topic.refunds.step.4':
    'Para desfazer uma devolução mal registada, venda de novo os mesmos artigos, pagos da forma como foram reembolsados.',
  'help.topic.drawer.title': 'Abrir e fechar a gaveta',
  'help.topic.drawer.tags': 'turno caixa fundo dinheiro contar fechar abrir a mais a menos sangria',
  'help.topic.drawer.step.1':
    'Na caixa prima F7 e toque em “Abrir um turno”. Escreva o “Fundo de caixa” e toque em “Abrir turno”.',
  'help.topic.drawer.step.2':
    'Registe o dinheiro que entra ou sai da gaveta sem uma venda com “Entrada de dinheiro” e “Saída de dinheiro”, em “Turno”. Se o gastou, registe-o também em “Despesas” e escolha esse dinheiro em “Pago a partir de”.',
  'help.topic.drawer.step.3':
    'No fim, toque em “Fechar turno”, conte a gaveta e escreva o “Dinheiro contado”. Vê logo se há a mais ou a menos.',
  'help.topic.drawer.step.4':
    'Os turnos anteriores e os seus relatórios estão em “Caixa e turnos”, em “Vendas”.',
  'help.topic.drawer.step.5':
    'O dinheiro que faltava numa contagem pode aparecer depois, por exemplo com um entregador. Abra ali esse turno, toque em “Corrigir contagem” e informe a contagem com esse dinheiro. Depois coloque-o na gaveta com “Entrada de dinheiro”.',
  'help.topic.adding_stock.title': 'Adicionar stock e preços',
  'help.topic.adding_stock.tags':
    'produto artigo preço custo código de barras novo importar folha de cálculo quantidade ajustar estoque',
  'help.topic.adding_stock.step.1': 'Abra “Produtos” e toque no botão com o sinal de mais.',
  'help.topic.adding_stock.step.2':
    'Escreva o nome, o “Preço de custo” e o “Preço de venda”, e leia o código no campo “Código de barras”.',
  'help.topic.adding_stock.step.3':
    'Escreva o “Stock inicial”. Se lhe for perguntado “De onde vem?”, indique se é novo. Ponha um “Nível de reposição” para ser avisado quando estiver a acabar, e guarde.',
  'help.topic.adding_stock.step.4':
    'Para muitos produtos de uma vez, guarde a sua folha de cálculo como CSV e toque em “Importar”. Para corrigir uma quantidade mais tarde, toque em “Ajustar” em “Inventário”.',
  'help.topic.counting.title': 'Contar a prateleira',
  'help.topic.counting.tags': 'contar contagem inventário balanço prateleira falta diferença',
  'help.topic.counting.step.1':
    'Abra “Contagem de stock”, em “Inventário”, e toque em “Iniciar uma contagem”.',
  'help.topic.counting.step.2':
    'Escolha “Contagem completa” ou “Contagem parcial” e toque em “Iniciar”. Para contar só alguns produtos, selecione-os em “Produtos” e toque em “Contar”.',
  'help.topic.counting.step.3':
    'Escolha “Junto às prateleiras, agora” ou “De uma lista em papel”, e escreva ao lado de cada produto o que contou. “Guardar por agora” guarda-o para mais tarde.',
  'help.topic.counting.step.4': 'Toque em “Aplicar agora” para acertar o stock pelo que contou.',
  'help.topic.buying.title': 'Comprar mais stock',
  'help.topic.buying.tags': 'compra encomenda fornecedor reposição receber entrega mercadoria',
  'help.topic.buying.step.1':
    'Em “Compras”, toque em “Nova encomenda”, ou deixe que “Sugerir reposição” a calcule a partir das suas vendas.',
  'help.topic.buying.step.2':
    'Abra a encomenda, toque em “Aprovar”, e em “Marcar como encomendada” quando o fornecedor a tiver.',
  'help.topic.buying.step.3':
    'Quando a mercadoria chegar, toque em “Receber mercadoria” e indique o que veio. O stock e o que deve ao fornecedor sobem.',
  'help.topic.reading_day.title': 'Ver como correu o dia',
  'help.topic.reading_day.tags': 'painel relatório receita faturação lucro resumo fim do dia exportar',
  'help.topic.reading_day.step.1':
    'O “Painel” mostra a receita, os mais vendidos e o que precisa de atenção. Escolha o período no topo.',
  'help.topic.reading_day.step.2':
    'Os “Relatórios” têm o detalhe. Escolha um relatório e os dias; “Exportar CSV” guarda-o para uma folha de cálculo.',
  'help.topic.reading_day.step.3':
    'Para receber um resumo todas as noites, toque em “Novo envio programado” em Definições › Notificações. O e-mail ou o WhatsApp tem de estar configurado aí antes.',
  'help.topic.offline.title': 'Trabalhar sem ligação, e recuperar depois',
  'help.topic.offline.tags': 'internet ligação conexão rede sincronizar nuvem',
  'help.topic.offline.step.1':
    'Continue a vender: os registos estão neste computador. Só uma caixa ligada precisa de ter a caixa principal a funcionar.',
  'help.topic.offline.step.2':
    'As mensagens e as alterações para outros computadores esperam, e saem sozinhas quando a ligação volta.',
  'help.topic.offline.step.3':
    'Definições › Sincronização mostra as alterações que ainda esperam, e “Sincronizar agora” envia-as de imediato. As mensagens em espera estão em Definições › Notificações.',
  'help.topic.permissions.title': 'Quem pode fazer o quê',
  'help.topic.permissions.tags':
    'utilizador usuário equipa função permissão direito pin palavra-passe senha supervisor',
  'help.topic.permissions.step.1':
    'Abra “Utilizadores e funções”, em “Definições”, toque em “Adicionar uma pessoa” e dê-lhe uma função, uma palavra-passe e um PIN.',
  'help.topic.permissions.step.2':
    'Toque em “Funções” para ver o que cada função pode fazer, e aí em “Nova função” para criar uma sua.',
  'help.topic.permissions.step.3':
    'Na caixa, o PIN de um supervisor autoriza o que alguém não pode fazer sozinho, como um reembolso ou um desconto numa linha. O “Registo de auditoria”, também em “Definições”, mostra quem fez o quê.',
  'help.topic.own.title': 'Pôr o programa à sua maneira',
  'help.topic.own.tags': 'logótipo logo cor tema escuro idioma textos recibo módulo função',
  'help.topic.own.step.1':
    'Ponha o seu logótipo e as suas cores em Definições › Marca, e escolha claro ou escuro em Definições › Aspeto.',
  'help.topic.own.step.2':
    'Desenhe o seu recibo em Definições › Recibos, e mude qualquer palavra dos ecrãs em Definições › Traduções.',
  'help.topic.own.step.3':
    'Ative e desative funções em Definições › Módulos. Antes de começar a vender, apague os dados de exemplo em Definições › Limpar dados e começar.',
  'help.topic.restaurant.title': 'Mesas, pedidos e cozinha',
  'help.topic.restaurant.tags': 'mesa pedido empregado garçom cozinha conta dividir cliente sala comanda',
  'help.topic.restaurant.step.1': 'Em “Mesas”, toque numa mesa livre e diga quantas pessoas são.',
  'help.topic.restaurant.step.2':
    'Toque nos pratos e envie-os para a cozinha. Imprima cada talão que aparecer, ou feche-o se a cozinha tiver um ecrã; “Mudar de mesa”, “Juntar” e “Dividir” estão no pedido.',
  'help.topic.restaurant.step.3':
    'Quando os clientes quiserem pagar, toque no botão com o valor da conta e depois em “Cobrar na caixa”.',
  'help.topic.restaurant.step.4':
    'Ao balcão, registe os pratos, toque em “Mesas” e depois em “Para levar”, e envie-os para a cozinha. O que é pago logo na caixa não chega à cozinha.',
  'help.topic.kds.title': 'O ecrã da cozinha',
  'help.topic.kds.tags': 'cozinha ecrã tela talão posto cozinheiro pronto servido',
  'help.topic.kds.step.1':
    'Abra “Cozinha”, ou toque em “Ecrã da cozinha” em “Mesas” para uma janela própria. Escolha o seu posto no topo.',
  'help.topic.kds.step.2':
    'Toque em “Aceitar” quando começar um talão, em “Pronto” quando puder ser levantado, e em “Servido” quando tiver saído.',
  'help.topic.laundry.title': 'Talões de lavandaria',
  'help.topic.laundry.tags': 'lavandaria lavanderia lavar limpeza a seco roupa talão recolha levantar',
  'help.topic.laundry.step.1':
    'Em “Talões”, toque em “Novo talão”, escolha o cliente e adicione cada peça com o seu serviço.',
  'help.topic.laundry.step.2': 'Abra o talão para o passar de etapa em etapa até estar “Pronto”.',
  'help.topic.laundry.step.3':
    'Quando o cliente vier levantar, cobre-o na caixa a partir do talão, ou com F5 na caixa. Para receber algum dinheiro antes, preencha “Sinal a pedir” no talão.',
  'help.topic.repair.title': 'Reparações',
  'help.topic.repair.tags':
    'reparação conserto trabalho aparelho telemóvel celular avaria técnico peça mão de obra',
  'help.topic.repair.step.1':
    'Em “Trabalhos”, toque em “Novo trabalho” e indique o cliente, o artigo e a “Avaria indicada”.',
  'help.topic.repair.step.2':
    'Abra o trabalho para mudar a etapa. “Adicionar peça” tira uma peça do stock, e “Editar” tem o diagnóstico e a mão de obra.',
  'help.topic.repair.step.3':
    'Quando estiver pronto, cobre-o na caixa a partir do trabalho, ou com F5 na caixa.',
  'help.topic.pharmacy.title': 'Dispensa e validades',
  'help.topic.pharmacy.tags': 'farmácia receita medicamento remédio lote validade dispensar registo',
  'help.topic.pharmacy.step.1':
    'Abra “Dispensa”, em “Inventário”, e adicione os medicamentos. O lote que expira primeiro sai primeiro.',
  'help.topic.pharmacy.step.2':
    'Para um medicamento restrito, indique o médico e o número da receita. Depois cobre-o na caixa.',
  'help.topic.pharmacy.step.3':
    '“Validade” mostra os lotes prestes a expirar, e “Livro de registo” o que foi dispensado. Desative aí “Só restritos” para ver tudo.',
  'help.topic.warehouse.title': 'Recolher, embalar e expedir',
  'help.topic.warehouse.tags': 'armazém localização recolha separar embalar expedir arrumar',
  'help.topic.warehouse.step.1':
    'Abra “Armazém”, em “Inventário”. Adicione as suas prateleiras em “Localizações” e depois toque em “Arrumar” ao lado da mercadoria que chegou.',
  'help.topic.warehouse.step.2':
    'Em “Recolha”, toque em “Nova lista de recolha” e adicione a mercadoria. Se já estiver vendida, escreva o número do recibo em “Referência”, ou sai duas vezes do stock. Recolha cada linha da sua localização, depois embale-a e expeça-a.',
  'help.topic.deliveries.title': 'Entregas',
  'help.topic.deliveries.tags': 'entrega estafeta entregador morada endereço enviar expedir',
  'help.topic.deliveries.step.1':
    'Adicione o cliente à venda com F2. Quando ela estiver concluída, toque em “Enviar para entrega”, escreva a morada e toque em “Enviar”.',
  'help.topic.deliveries.step.2':
    'Em “Entregas”, indique o estafeta e toque em “Enviar”. Toque em “Entregue” quando tiver chegado.',
  'help.topic.appointments.title': 'Marcações',
  'help.topic.appointments.tags': 'marcação agendamento agenda calendário serviço cliente',
  'help.topic.appointments.step.1':
    'Em “Marcações”, escolha o dia e toque em “Marcar”. Indique o cliente, o serviço e a hora.',
  'help.topic.appointments.step.2':
    'Toque em “Chegou” quando o cliente chegar, em “Feito” quando terminar e depois em “Cobrar na caixa”.',
  'help.topic.layby.title': 'Reserva com sinal',
  'help.topic.layby.tags': 'reserva sinal prestação crediário guardar pagar depois',
  'help.topic.layby.step.1':
    'Registe os artigos e adicione o cliente com F2. Depois prima F3, escolha “Iniciar uma reserva” e receba o sinal.',
  'help.topic.layby.step.2':
    'Encontre-a de novo em “Suspensas”: “Pagar” recebe outro pagamento, e “Entregar” põe os artigos de volta no carrinho, onde F8 recebe o resto. Entrega-se onde foi iniciada.',
  'help.topic.serials.title': 'Números de série e IMEI',
  'help.topic.serials.tags': 'série imei garantia unidade aparelho',
  'help.topic.serials.step.1':
    'Edite o produto, ative “Cada peça tem um número de série” e guarde. Leia os números quando receber a mercadoria, ou edite o produto outra vez e adicione-os em “Números de série”.',
  'help.topic.serials.step.2':
    'A caixa pergunta que unidade entrega. Ctrl K volta a encontrar um número de série mais tarde.',
  'help.topic.backups.title': 'Manter tudo a salvo',
  'help.topic.backups.tags': 'cópia de segurança backup restaurar usb pen nuvem recuperação perdido',
  'help.topic.backups.step.1':
    'Em Definições › Cópia de segurança, ative “Fazer cópia todos os dias” e escolha uma pasta, de preferência noutro disco.',
  'help.topic.backups.step.2':
    '“Fazer cópia agora” faz uma cópia de imediato. Com uma conta na nuvem, “Guardar também uma cópia online” protege contra roubo e fogo.',
  'help.topic.backups.step.3':
    'Para voltar a uma cópia, toque em “Restaurar” ao lado dela. O que foi registado depois dessa cópia deixa de estar no programa.',
  'help.topic.till_trade_work.title': 'Cobrar talões, trabalhos e encomendas na caixa',
  'help.topic.till_trade_work.tags': 'trabalho talão encomenda pedido cobrar resto levantar conta',
  'help.topic.till_trade_work.step.1': 'Na caixa, prima F5 ou “Por pagar”.',
  'help.topic.till_trade_work.step.2':
    'Encontre o talão, o trabalho ou a encomenda pelo número, ou pelo nome ou telefone do cliente.',
  'help.topic.till_trade_work.step.3':
    'Escolha-o. Se lhe for perguntado “O que se paga agora”, escolha “Resto”.',
  'help.topic.till_trade_work.step.4':
    'As suas linhas entram no carrinho, menos o sinal já pago. Pode adicionar outros artigos.',
  'help.topic.till_trade_work.step.5': 'Prima F8 e receba o pagamento como em qualquer venda.',
  'help.topic.till_trade_work.step.6':
    'O trabalho fica marcado como pago, e um talão ou uma reparação como levantados. Se a venda for anulada, volta a ficar em aberto.',
  'help.topic.till_deposits.title': 'Receber um sinal na caixa',
  'help.topic.till_deposits.tags': 'sinal entrada adiantamento pagamento parcial',
  'help.topic.till_deposits.step.1':
    'Com o carrinho vazio, prima F5 e escolha o talão, o trabalho ou a encomenda. Uma reparação que não está pronta só aparece na lista se tiver um “Sinal a pedir”.',
  'help.topic.till_deposits.step.2':
    'Se lhe for perguntado “O que se paga agora”, escolha “Sinal”. Depois escreva o valor e toque em “Adicionar à venda”.',
  'help.topic.till_deposits.step.3':
    'Prima F8, escolha como é pago e, se for em dinheiro, escreva quanto recebe. Toque em “Receber sinal” e depois em “Confirmar”. Um sinal não pode ser pago junto com outros artigos.',
  'help.topic.till_deposits.step.4': 'O cliente recebe um recibo de sinal.',
  'help.topic.till_deposits.step.5': 'Quando o trabalho é cobrado, o sinal é descontado na conta.',
  'help.topic.working_hours.title': 'Mudar o horário de trabalho',
  'help.topic.working_hours.tags': 'horário horas extra atraso turno salários',
  'help.topic.working_hours.step.1': 'Em “Pessoas”, abra “Configuração” e escreva o novo horário.',
  'help.topic.working_hours.step.2':
    'Se aparecer “Este horário vale a partir de”, escolha o primeiro dia. Para corrigir um erro, escolha o primeiro dia que estava errado.',
  'help.topic.working_hours.step.3':
    'Se os salários desses dias já foram preparados mas não pagos, abra-os, toque em “Descartar” e prepare-os de novo.',
};
