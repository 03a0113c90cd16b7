/*
 * Supplies the Portuguese wording for what the business and its customers are told: on-screen
 * notices, names and hints for notification events, SMS texts and the parts of e-mails. It is one
 * flat table from dotted key to message, with no logic and no state of its own. A caller looks up
 * a key and fills the braces, so the placeholder names form the contract between the two sides.
 * Many messages come as a short title plus a longer companion ending in `_help` or `_why`, meant
 * to be read together. The import is type-only and vanishes when compiled, so loading this table
 * pulls in nothing else.
 */
import type { Texts } from '../texts.ts';

/**
 * Messages use ICU syntax: translate the words, but keep argument names, `plural`, `other` and
 * nested braces. In `many_low`, count 1 gives "1 produto com stock baixo" and 3 gives "3 produtos
 * com stock baixo", because `#` prints the number. `{date, date}` is formatted by the message,
 * whereas plain `{amount}` or `{due_date}` carries no format, so it must arrive ready to read.
 * `{percent}%` already has its sign: pass 20, not "20%". `count_run_again` puts `{problem}` before
 * a new sentence, so it needs its own full stop. `a_cashier` fits mid-sentence, `cashier_first` at
 * the start.
 */
export const notifications: Texts = {
  'notifications.notice.backup_done': 'Cópia de segurança diária concluída',
  'notifications.notice.backup_failed': 'A cópia de segurança diária falhou',
  'notifications.notice.sample_failed': 'Não foi possível carregar os dados de exemplo',
  'notifications.notice.sample_later':
    'O seu negócio está configurado. Pode tentar de novo em Definições › Aparência.',
  'notifications.notice.check_backup_folder': 'Verifique a pasta das cópias de segurança nas Definições.',
  'notifications.notice.backup_folder_missing': 'A pasta das cópias não pode ser usada',
  'notifications.notice.backup_kept_here':
    'A cópia de hoje está neste computador. Verifique a pasta das cópias nas Definições.',
  'notifications.notice.backup_spoilt': 'A última cópia que contém está danificada. Use outra pen USB.',
  'notifications.notice.backup_only_here': 'As suas cópias de segurança estão só neste computador',
  'notifications.notice.backup_only_here_why':
    'Se avariar ou for roubado, perdem-se com ele. Escolha uma pen USB em Definições › Cópia de segurança.',
  'notifications.notice.backup_no_room':
    'O disco está cheio. Liberte espaço para que se possam fazer cópias de novo.',
  'notifications.notice.backup_restored': '{name} restaurou uma cópia de segurança',
  'notifications.notice.backup_restored_lost':
    'Vendas feitas depois e agora em falta: {count}, no valor de {amount}. Os dados substituídos estão em {path}',
  'notifications.notice.backup_restored_others': 'Também vai faltar: {list}',
  'notifications.notice.backup_restored_laybys':
    'Estas reservas foram iniciadas, pagas ou terminadas desde então: {list}. Compare-as com os seus recibos',
  'notifications.notice.backup_restored_customers':
    'Estes clientes pagaram, renovaram, levantaram ou alteraram algo desde então: {list}. Registe-o de novo. Até lá não recebem lembretes sobre isso',
  'notifications.notice.layby_missing': 'Há reservas mais recentes do que a cópia de segurança',
  'notifications.notice.backup_restored_website':
    'O site não oferece o que foi vendido desde então até que o conte aqui',
  'notifications.notice.numbers_skipped': 'Os novos recibos têm agora números mais altos',
  'notifications.notice.numbers_skipped_why':
    'Os clientes podem ter recibos mais recentes do que a cópia de segurança. Esses números não voltam a ser usados.',
  'notifications.notice.reminders_held':
    'Os clientes não recebem lembretes de pagamento automáticos até {date, date}. Registe até lá o que pagaram desde então',
  'notifications.notice.computer_replaced': 'Este computador tomou o lugar do antigo',
  'notifications.notice.enter_passwords_again':
    'Escreva de novo as palavras-passe das suas contas de e-mail, SMS e WhatsApp em Definições › Notificações. Até lá não sai nenhuma mensagem',
  'notifications.notice.add_webhooks_again':
    'Elimine os seus webhooks e adicione-os de novo em Definições › Webhooks',
  'notifications.notice.lost_computer_found':
    'Se o Zorvaline voltar a funcionar no computador antigo, enviará lembretes e alterará o seu site segundo os registos antigos. Remova-o de lá. Se já não tem esse computador, mude as palavras-passe das suas contas de e-mail e SMS e elimine as chaves de API dele no site',
  'notifications.notice.backup_ends':
    'A última venda da cópia é {number}, de {date, date}. Registe o que foi vendido depois',
  'notifications.notice.backup_comes_back':
    'Os seus outros computadores partilham estes registos. Quando Definições › Sincronização não mostrar nenhum problema, registe só o que ainda faltar',
  'notifications.notice.backup_cash':
    'O que registar como pago em dinheiro conta como estando na gaveta. Não o inclua no fundo de caixa e, se já estiver noutro lugar, registe-o como “Saída de dinheiro”',
  'notifications.notice.backup_recovered': 'Uma cópia de segurança foi restaurada porque os dados não abriam',
  'notifications.notice.backup_recovered_lost':
    'Não é possível saber quantas vendas faltam. Os dados substituídos estão em {path}',
  'notifications.notice.online_copy_not_sent': 'Cópia de segurança online não enviada',
  'notifications.notice.online_copy_later': 'Será tentada de novo com a próxima cópia de segurança.',
  'notifications.notice.books_need_checking': 'Os registos precisam de ser verificados',
  'notifications.notice.books_problem':
    'O Zorvaline encontrou um problema nos seus dados e vai verificá-los de novo da próxima vez que abrir. Conserve as suas cópias de segurança.',
  'notifications.notice.sale_voided': 'Venda {number} anulada',
  'notifications.notice.sale_voided_because': '{amount} anulados: {reason}',
  'notifications.notice.sale_voided_amount': '{amount} anulados',
  'notifications.notice.booked_twice':
    '{name} tem duas marcações ao mesmo tempo em {date, date}: {first}, {second}',
  'notifications.notice.booked_twice_help':
    'Foram feitas em dois computadores. Mude a hora ou a pessoa de uma delas.',
  'notifications.notice.charged_twice': '{first} e {second} cobram o mesmo pedido',
  'notifications.notice.charged_twice_help':
    'Foram feitas em dois computadores. Anule uma delas no computador onde foi feita e devolva o dinheiro se foi recebido duas vezes.',
  'notifications.notice.counted_apart': '{name} pode estar duas vezes no stock',
  'notifications.notice.counted_apart_help':
    'Verifique a prateleira. Uma contagem já tinha encontrado mais ou menos essa quantidade a mais, ou alguém a tinha somado à mão, antes de outro computador, que não o sabia, registar a entrega.',
  'notifications.notice.deposit_left': 'O sinal {receipt} de {amount} chegou tarde para {ref}',
  'notifications.notice.deposit_left_help':
    'Foi recebido num computador enquanto outro entregava ou cancelava o trabalho. Abra {ref}, anule o sinal e devolva o dinheiro.',
  'notifications.notice.former_reader':
    '{name} já não pode iniciar sessão, mas continua a receber relatórios',
  'notifications.notice.former_reader_help':
    'São enviados relatórios ou alertas para {address}. Retire este endereço das definições de notificações, a não ser que outra pessoa o leia.',
  'notifications.notice.work_untaxed': '“{name}” é vendido sem imposto',
  'notifications.notice.work_untaxed_help':
    'O seu imposto habitual é {tax}. Se também se aplica a este trabalho, escolha-o neste produto. Os clientes continuam a pagar o mesmo.',
  'notifications.notice.paid_twice': '{first} e {second} pagam a mesma coisa',
  'notifications.notice.paid_twice_help':
    'Foram registadas em dois computadores com valores diferentes. Apague uma das despesas, a menos que ambas tenham sido pagas.',
  'notifications.notice.received_apart': 'Os artigos de {number} foram recebidos em dois computadores',
  'notifications.notice.received_apart_help':
    'Nenhum sabia do outro. Se foi uma só entrega, abra a encomenda e indique-o em “Mercadoria recebida”.',
  'notifications.notice.received_twice': 'Os artigos de {number} foram recebidos duas vezes',
  'notifications.notice.received_twice_help':
    'Foram registados em dois computadores. O stock e o saldo do fornecedor não contam mais do que tinha sido encomendado. Conte os artigos.',
  'notifications.notice.returned_twice': 'Os artigos de {number} foram devolvidos duas vezes',
  'notifications.notice.returned_twice_help':
    'A venda foi devolvida ou anulada em dois computadores. O stock e a conta do cliente contam isso uma só vez. Verifique se foi devolvido dinheiro duas vezes.',
  'notifications.notice.sent_back_apart':
    'Os artigos de {number} foram devolvidos ao fornecedor em dois computadores',
  'notifications.notice.sent_back_apart_help':
    'Nenhum sabia do outro. Se foi uma só devolução, volte a encomendar e a receber o que foi registado duas vezes.',
  'notifications.notice.sent_back_twice': 'Os artigos de {number} foram enviados de volta duas vezes',
  'notifications.notice.sent_back_twice_help':
    'Foram devolvidos ao fornecedor em dois computadores. O stock e o saldo do fornecedor não contam mais do que tinha chegado. Conte os artigos.',
  'notifications.notice.entered_twice': '{first} e {second} dizem o mesmo',
  'notifications.notice.entered_twice_help':
    'Foram registados em dois computadores que não sabiam um do outro. Se aconteceu só uma vez, anule um deles.',
  'notifications.notice.recorded_twice': 'O pagamento “{reference}” de {amount} foi registado duas vezes',
  'notifications.notice.recorded_twice_help':
    'Foi introduzido em dois computadores e conta uma só vez. Se o dinheiro chegou duas vezes, registe de novo o segundo pagamento.',
  'notifications.notice.supplier_paid_twice': '{name} recebeu {amount} em dois computadores',
  'notifications.notice.supplier_paid_twice_help':
    'Verifique se o dinheiro saiu duas vezes. Se não saiu, registe um dos pagamentos como reembolso.',
  'notifications.notice.customer_paid_apart':
    'Um pagamento de {amount} de {name} foi registado em dois computadores',
  'notifications.notice.customer_paid_apart_help':
    'Verifique se o dinheiro entrou duas vezes. Se não entrou, anule um dos pagamentos.',
  'notifications.notice.card_overspent': 'Do cartão-oferta {number} gastou-se {amount} a mais',
  'notifications.notice.card_overspent_help':
    'Foi aceite em caixas que ainda não se tinham sincronizado. Se conhece o cliente, peça-lhe o resto e carregue o cartão.',
  'notifications.notice.wages_paid_twice': '{first} e {second} pagam os mesmos dias',
  'notifications.notice.wages_paid_twice_help':
    'Foram pagos em dois computadores. Retire o que nunca chegou a ser pago, ou registe um desconto a quem recebeu duas vezes.',
  'notifications.notice.barcode_shared': '{first} e {second} têm o mesmo código de barras',
  'notifications.notice.barcode_shared_help':
    'Foram adicionados em dois computadores, e cada caixa pode vender um diferente. Se são o mesmo artigo, ponha a 0 o stock de um, some-o ao do outro e elimine depois o primeiro.',
  'notifications.notice.sale': 'Venda {number}',
  'notifications.notice.sale_amount': 'Concluída por {amount}',
  'notifications.notice.refund': 'Reembolso {number}',
  'notifications.notice.refund_because': '{amount} devolvidos: {reason}',
  'notifications.notice.refund_amount': '{amount} devolvidos',
  'notifications.notice.large_discount': 'Desconto grande em {number}',
  'notifications.notice.large_discount_amount': '{discount} de desconto num subtotal de {subtotal}',
  'notifications.notice.online_order': 'Nova encomenda online n.º {number}',
  'notifications.notice.online_order_check': 'Verifique a encomenda online n.º {number}',
  'notifications.notice.online_order_stopped': 'Não foi possível receber uma encomenda online',
  'notifications.notice.online_store_check': 'Verifique produtos da loja online',
  'notifications.notice.online_store_no_cost': 'Produtos novos do site não têm preço de custo',
  'notifications.notice.online_store_enter_cost':
    'Indique o que paga por eles antes de os vender, ou as vendas contam como puro lucro. Se forem muitos, exporte os seus produtos, preencha a coluna “cost_price” e importe esse ficheiro.',
  'notifications.notice.online_cash_on_delivery': 'Quem recebe o pagamento na entrega?',
  'notifications.notice.online_cash_on_delivery_help':
    'É registado como dinheiro no banco. Se é você que o recebe, indique-o nas definições da loja online.',
  'notifications.notice.online_store_stopped': 'Não foi possível sincronizar a loja online',
  'notifications.notice.online_order_items': 'Artigos encomendados no site: {count}',
  'notifications.notice.shift_opened': 'Turno aberto por {name}',
  'notifications.notice.shift_float': 'Fundo de caixa {amount}',
  'notifications.notice.drawer_short': 'Dinheiro a menos na gaveta ao fechar',
  'notifications.notice.drawer_over': 'Dinheiro a mais na gaveta ao fechar',
  'notifications.notice.drawer_difference': '{name} fechou com uma diferença de {amount}',
  'notifications.notice.shift_balanced': 'Turno n.º {number} fechado, com a gaveta certa',
  'notifications.notice.shift_over': 'Turno n.º {number} fechado com dinheiro a mais',
  'notifications.notice.shift_short': 'Turno n.º {number} fechado com dinheiro a menos',
  'notifications.notice.shift_figures':
    'Operador: {cashier}\nVendas: {sales}\nEsperado: {expected}\nContado: {counted}\nDiferença: {difference}',
  'notifications.notice.unknown': 'Desconhecido',
  'notifications.notice.a_cashier': 'um operador',
  'notifications.notice.cashier_first': 'Um operador',
  'notifications.notice.a_customer': 'um cliente',
  'notifications.notice.a_supplier': 'um fornecedor',
  'notifications.notice.customer': 'Cliente',
  'notifications.notice.low_stock': 'Stock baixo: {name}',
  'notifications.notice.low_stock_left': 'Só restam {left} (nível de reposição {level})',
  'notifications.notice.branch_sold_out': 'Esgotado em {branch}: {name}',
  'notifications.notice.other_branches_have': 'Restam {left} em toda a empresa',
  'notifications.notice.many_low':
    '{count, plural, one {# produto com stock baixo} other {# produtos com stock baixo}}',
  'notifications.notice.many_low_among': 'Entre eles, {names}',
  'notifications.notice.count_completed': 'Contagem de stock {number} concluída',
  'notifications.notice.count_result':
    '{lines, plural, one {# linha contada} other {# linhas contadas}}, {products, plural, one {# produto ajustado} other {# produtos ajustados}}.',
  'notifications.notice.count_stopped': 'Contagem de stock {number} interrompida',
  'notifications.notice.count_run_again':
    '{problem} O que já estava ajustado ficou assim: corrija e volte a executá-la.',
  'notifications.notice.issue_asked_from': 'Stock pedido a {place}',
  'notifications.notice.issue_on_its_way': '{number} vai a caminho de {place}',
  'notifications.notice.issue_sign': 'Assine quando chegar',
  'notifications.notice.issue_short': '{number} chegou com faltas',
  'notifications.notice.issue_short_line': '{name}: {received} de {issued}',
  'notifications.notice.waiting_for_level': '{number} espera a aprovação “{level}”',
  'notifications.notice.waiting_for_approval': '{number} espera aprovação',
  'notifications.notice.level_of': 'Nível {level} de {total}',
  'notifications.notice.approved': '{number}: aprovado',
  'notifications.notice.turned_down_at': '{number}: recusado em “{level}”',
  'notifications.notice.turned_down': '{number}: recusado',
  'notifications.notice.approval': 'aprovação',
  'notifications.notice.cheque_can_be_banked': 'O cheque {cheque} de {name} já pode ser depositado',
  'notifications.notice.cheque_due': 'O cheque {cheque} a {name} está para ser apresentado',
  'notifications.notice.cheque_amount_due': '{amount}, vence em {due, date}',
  'notifications.notice.cheque_bounced': 'O cheque {cheque} foi devolvido',
  'notifications.notice.machine_down': '{name} está avariado',
  'notifications.notice.support_request': 'Pedido de apoio {number}',
  'notifications.notice.not_sent': 'Não foi possível enviar ao servidor: {record}',
  'notifications.notice.not_sent_help':
    'Todas as tentativas falharam. Abra Definições, Sincronização para tentar de novo.',
  'notifications.notice.job_ready': 'O trabalho {number} está pronto a levantar',
  'notifications.notice.laundry_to_deliver': 'O talão {number} está pronto a entregar',
  'notifications.notice.laundry_ready': 'O talão {number} está pronto a levantar',
  'notifications.notice.laundry_status': 'Talão {number} — {status}',
  'notifications.notice.order_ready_for': '{number} está pronta para {name}',
  'notifications.notice.balance_to_collect': 'Saldo a cobrar: {amount}',
  'notifications.notice.paid_in_full': 'Totalmente pago',
  'notifications.notice.kitchen_ticket': '{station}: novo talão {number}',
  'notifications.notice.kitchen': 'Cozinha',
  'notifications.notice.takeaway': 'Para levar',
  'notifications.notice.items': '{count, plural, one {# artigo} other {# artigos}}',
  'notifications.notice.guests': '{count, plural, one {# pessoa} other {# pessoas}}',
  'notifications.notice.order_ahead': 'Novo pedido antecipado de {name}',
  'notifications.notice.table_order': 'Novo pedido de {table}',
  'notifications.notice.a_qr_code': 'um código QR',
  'notifications.notice.off_menu': 'Artigos que já não estão na ementa: {count}',
  'notifications.notice.qr_order_at': 'Pedido por QR: {table}',
  'notifications.notice.new_order_at': 'Novo pedido: {table}',
  'notifications.notice.items_added_at':
    '{count, plural, one {# artigo acrescentado} other {# artigos acrescentados}}: {table}',
  'notifications.notice.being_prepared': 'Em preparação: {table}',
  'notifications.notice.about_minutes': 'cerca de {minutes} min',
  'notifications.notice.ready_to_serve': 'Pronto a servir: {table}',
  'notifications.notice.called_again':
    '{call, selectordinal, one {#.ª} other {#.ª}} chamada, pronto a servir: {table}',
  'notifications.notice.asks_for_you': '{table} está a chamar',
  'notifications.notice.look_after': 'Agora atende {tables}',
  'notifications.notice.more_tables': 'mais {count} mesas',
  'notifications.notice.tables_handed_over': 'Passaram-lhe mesas',
  'notifications.notice.covering_tables': 'Substitui em {count} mesas',
  'notifications.notice.not_picked_up': 'Ninguém foi buscar os pratos de {table}',
  'notifications.notice.unanswered':
    'pronto há {minutes} min, {calls, plural, one {# chamada} other {# chamadas}} sem resposta',
  'notifications.event.sale_completed': 'Venda concluída',
  'notifications.event.sale_voided': 'Venda anulada',
  'notifications.event.sale_refunded': 'Reembolso ou devolução',
  'notifications.event.large_discount': 'Desconto grande',
  'notifications.event.shift_opened': 'Turno aberto',
  'notifications.event.shift_closed_difference': 'Diferença na gaveta ao fechar',
  'notifications.event.low_stock': 'Stock a acabar',
  'notifications.event.sync_failed': 'A sincronização falhou',
  'notifications.payment_reminder.subject': 'Lembrete de pagamento de {business}',
  'notifications.payment_reminder.body':
    'Olá {customer},\n\nLembramos que tem {balance} a pagar a {business}, a primeira parte até {due_date}.\n\nSe já pagou, obrigado, e ignore esta mensagem.\n\n{business}',
  'notifications.payment_reminder.sms':
    '{business}: Olá {customer}, tem {balance} a pagar, a primeira parte até {due_date}. Obrigado.',
  'notifications.statement.subject': 'O seu extrato de {business}',
  'notifications.statement.body':
    'Olá {customer},\n\nSegue em anexo o seu extrato de {business}. Deve {balance}.',
  'notifications.gym_dues.subject': 'A sua inscrição {plan} termina em {date}',
  'notifications.gym_dues.body':
    'Olá {name}, a sua inscrição {plan} em {business} termina em {date}. Renove-a na receção para continuar a vir sem interrupção.',
  'notifications.gym_dues.sms':
    '{business}: olá {name}, a sua inscrição {plan} termina em {date}. Renove na receção para continuar a treinar.',
  'notifications.email.statement.headline': 'O seu extrato de {business}',
  'notifications.email.invoice.subject': 'Orçamento {invoice_no} de {business}',
  'notifications.email.dear': 'Caro(a) {name},',
  'notifications.email.invoice.intro':
    'Segue abaixo e em anexo o nosso orçamento {invoice_no}. É válido até {date}.',
  'notifications.email.attached': 'O documento segue em anexo para o seu arquivo.',
  'notifications.email.reason_marketing': 'Recebe isto porque aceitou receber notícias de {business}.',
  'notifications.email.reason_report':
    'Recebe isto porque este endereço é destinatário de um relatório de {business}.',
  'notifications.email.report.eyebrow': 'Relatório programado',
  'notifications.email.report.rows': 'Linhas',
  'notifications.email.report.prepared': 'Preparado às {time}',
  'notifications.email.report.attached': 'Os números completos seguem em anexo, numa folha de cálculo.',
  'notifications.email.test.subject': 'Mensagem de teste de {business}',
  'notifications.email.reason_staff':
    'Recebe isto porque este endereço está na lista de notificações de {business}.',
  'notifications.email.receipt_no': 'Número do recibo',
  'notifications.email.outlet': 'Ponto de venda',
  'notifications.email.cashier': 'Operador',
  'notifications.email.total': 'Total',
  'notifications.email.discount_reason': 'Motivo do desconto',
  'notifications.email.note': 'Nota',
  'notifications.email.someone': 'Alguém da equipa',
  'notifications.email.sale.headline': 'Venda {receipt_no}: {amount}',
  'notifications.email.sale.intro_at': '{cashier} concluiu uma venda de {amount} em {outlet}.',
  'notifications.email.sale.intro': '{cashier} concluiu uma venda de {amount}.',
  'notifications.email.discount.headline': 'Desconto grande em {receipt_no}',
  'notifications.email.discount.intro':
    'Foram descontados {discount} de um subtotal de {subtotal} ({percent}%), numa venda de {cashier}.',
  'notifications.email.discount.caption': '{percent}% de {subtotal}',
  'notifications.email.void.headline': 'A venda {receipt_no} foi anulada',
  'notifications.email.void.intro_reason':
    'Uma venda de {amount} foi anulada depois de concluída. Motivo indicado: {reason}',
  'notifications.email.void.intro': 'Uma venda de {amount} foi anulada depois de concluída.',
  'notifications.email.void.cancelled': 'Anulada',
  'notifications.email.refund.number': 'Número do reembolso',
  'notifications.email.refund.original': 'Venda original',
  'notifications.email.refund.by': 'Tratado por',
  'notifications.email.refund.method': 'Reembolsado por',
  'notifications.email.refund.restocked': 'Reposto no stock',
  'notifications.email.yes': 'Sim',
  'notifications.email.no': 'Não',
  'notifications.email.reason': 'Motivo',
  'notifications.email.refund.items': 'Artigos devolvidos',
  'notifications.email.refund.headline': 'Reembolso {return_no}: {amount}',
  'notifications.email.refund.intro': 'Foram devolvidos {amount} a {customer} da venda {receipt_no}.',
  'notifications.email.refund.total': 'Reembolsado',
  'notifications.email.shift.opened': 'Aberto',
  'notifications.email.shift.float': 'Fundo de caixa',
  'notifications.email.shift.opened_intro': '{name} abriu uma caixa com um fundo de {amount}.',
  'notifications.email.shift.closed': 'Fechado',
  'notifications.email.shift.closed_by': 'Fechado por',
  'notifications.email.shift.cash': 'Dinheiro na gaveta',
  'notifications.email.shift.expected': 'Esperado',
  'notifications.email.shift.counted': 'Contado',
  'notifications.email.shift.difference': 'Diferença',
  'notifications.email.shift.short_headline': 'Gaveta com {amount} a menos',
  'notifications.email.shift.over_headline': 'Gaveta com {amount} a mais',
  'notifications.email.shift.closed_intro':
    '{name} fechou um turno e o dinheiro contado tinha uma diferença de {amount} para o esperado.',
  'notifications.email.shift.caption': 'Esperado {expected}, contado {counted}',
  'notifications.email.stock.sku': 'SKU',
  'notifications.email.stock.in_stock': 'Em stock',
  'notifications.email.stock.reorder_level': 'Nível de reposição',
  'notifications.email.stock.category': 'Categoria',
  'notifications.email.stock.supplier': 'Fornecedor',
  'notifications.email.stock.by_location': 'Por local',
  'notifications.email.stock.others': 'Também a acabar',
  'notifications.email.stock.headline': '{name} está a acabar',
  'notifications.email.stock.intro':
    'Só restam {count} de {name}, no nível de reposição de {level} ou abaixo dele.',
  'notifications.email.stock.caption': 'Nível de reposição {level}',
  'notifications.email.stock.closing':
    'Os níveis de stock estão em Inventário, na caixa; uma encomenda ao fornecedor traz mais.',
  'notifications.email.sync.intro':
    'Uma alteração feita na caixa não pôde ser enviada ao servidor central depois de todas as tentativas. Está guardada em segurança na caixa.',
  'notifications.email.sync.record': 'O que era',
  'notifications.email.sync.since': 'À espera desde',
  'notifications.email.sync.attempts': 'Tentativas',
  'notifications.email.sync.error': 'Último erro',
  'notifications.email.sync.closing': 'Abra Definições › Sincronização na caixa para tentar de novo.',
  'notifications.email.loyalty_points': 'Pontos de fidelização',
  'notifications.email.receipt.preheader': '{amount} · recibo {receipt_no}',
  'notifications.email.receipt.headline_name': 'Obrigado, {name}',
  'notifications.email.receipt.headline': 'Obrigado pela sua compra',
  'notifications.email.receipt.intro':
    'Aqui está o seu recibo de {business}. O recibo impresso segue também em anexo.',
  'notifications.email.reply_hint': 'Dúvidas sobre isto? Basta responder a este e-mail.',
  'notifications.email.receipt.subject': 'O seu recibo {receipt_no} de {business}',
  'notifications.email.invoice.number': 'Número do orçamento',
  'notifications.email.issue_date': 'Data de emissão',
  'notifications.email.valid_until': 'Válido até',
  'notifications.email.invoice.preheader': 'Orçamento {invoice_no} · {amount}',
  'notifications.email.invoice.headline': 'Orçamento {invoice_no}',
  'notifications.email.invoice.next_phone':
    'Para avançar, ou para perguntar algo, responda a este e-mail ou ligue-nos para {phone}.',
  'notifications.email.invoice.next': 'Para avançar, ou para perguntar algo, responda a este e-mail.',
  'notifications.email.report.intro': 'Aqui está “{name}” de {business}.',
  'notifications.email.report.first_rows':
    '{count, plural, one {A primeira linha} other {As primeiras # linhas}}',
  'notifications.email.test.body':
    'Esta é uma mensagem de teste, enviada às {time}.\n\nSe a consegue ler, as mensagens do Zorvaline chegam até si.',
  'notifications.event.sale_completed_hint':
    'Todas as vendas concluídas. Útil para um proprietário longe do balcão, demasiado numa caixa com muito movimento.',
  'notifications.event.sale_voided_hint': 'Uma venda concluída foi depois anulada.',
  'notifications.event.sale_refunded_hint': 'Foi devolvido dinheiro a um cliente.',
  'notifications.event.large_discount_hint': 'Uma venda com um desconto de {percent}% ou mais do subtotal.',
  'notifications.event.shift_opened_hint': 'Um operador abriu uma caixa com um fundo de caixa.',
  'notifications.event.shift_closed_difference_hint':
    'Um turno fechou com o dinheiro contado diferente do esperado.',
  'notifications.event.low_stock_hint': 'Um produto chegou ao nível de reposição.',
  'notifications.event.sync_failed_hint':
    'Uma alteração não pôde ser enviada ao servidor central depois de todas as tentativas.',
};
