/*
 * Supplies the European Portuguese wording for refusals, failures and stored status messages
 * across the program, as a flat map grouped by the second part of the key. Values range from fixed
 * sentences to ICU patterns that choose a branch from a count or a status code. Others are
 * fragments meant to sit inside a longer sentence, so their capitals and full stops matter.
 * Entries under errors.missing are spelled out per record type because Portuguese agrees in
 * gender: "Essa fatura não foi encontrada" but "Esse produto não foi encontrado", which one
 * template with a noun slot could not produce.
 */
import type { Texts } from '../texts.ts';

/**
 * Words before branch braces, such as partially_received, are codes to match and must stay
 * untranslated; an unlisted code takes other. In "other {{what}: …}" the outer braces hold the
 * branch and the inner ones are a slot. Fragments must fit their host: who_has_role with Gerente
 * yields "alguém com a função Gerente", which suits {who} in level_approved_by, so it has no
 * capital or full stop. Likewise first_jobs texts are capitalised to open a sentence, while job
 * and jobs are not. {field} is followed by a colon, so no word has to agree with its gender.
 */
export const errors: Texts = {
  'errors.session_ended': 'A sua sessão terminou. Entre de novo.',
  'errors.unauthenticated': 'Entre primeiro.',
  'errors.permission_named':
    'Para isto é preciso a permissão “{right}”, que a sua função não tem. Quem gere os utilizadores pode dá-la.',
  'errors.permission': 'Não tem permissão para fazer isto. Fale com um administrador.',
  'errors.forbidden': 'Não tem permissão para fazer isto.',
  'errors.invalid_credentials': 'O nome de utilizador ou a palavra-passe não está certo.',
  'errors.user_inactive': 'Esta conta está desativada. Fale com um administrador.',
  'errors.duplicate': 'Já existe algo com o mesmo nome, código ou número.',
  'errors.in_use': 'Isto ainda é usado noutro sítio, por isso não pode ser removido.',
  'errors.busy': 'Os seus dados estão a ser usados neste momento. Tente de novo daqui a pouco.',
  'errors.schema':
    'Os seus dados não correspondem a esta versão do Zorvaline. Reinicie-o, e contacte o apoio se isto continuar.',
  'errors.disk_full': 'Não há espaço livre no disco. Liberte espaço e tente de novo.',
  'errors.not_writable': 'Não é possível guardar aí. Escolha outra pasta ou outro nome.',
  'errors.unexpected': 'Algo correu mal. Tente de novo.',
  'errors.ipc.action_not_available': 'Esta ação não está disponível.',
  'errors.ipc.action_not_available_version': 'Esta ação não está disponível nesta versão.',
  'errors.ipc.feature_not_enabled_your_business': 'Esta função não está ativada para o seu negócio.',
  'errors.validation.one_decimal_place': 'Use no máximo uma casa decimal',
  'errors.validation.listed_once': 'Cada parte só pode aparecer uma vez',
  'errors.validation.margin_under_100': 'Uma margem tem de ser inferior a 100%.',
  'errors.validation.use_8_10_characters': 'Use 8 a 10 caracteres',
  'errors.validation.use_8_10_letters_digits': 'Use 8 a 10 letras ou algarismos',
  'errors.validation.choose_time_such_as_0730': 'Escolha uma hora como 07:30',
  'errors.validation.use_date_or_month_day': 'Use AAAA-MM-DD, ou MM-DD para todos os anos',
  'errors.validation.business_code_six_digits': 'O código do negócio tem seis algarismos',
  'errors.validation.use_date_yyyy_mm_dd': 'Use uma data no formato AAAA-MM-DD',
  'errors.validation.use_time_like_0900': 'Use uma hora como 09:00',
  'errors.validation.not_custom_field': 'Isso não é um campo personalizado',
  'errors.validation.too_many_custom_fields': 'Demasiados campos personalizados',
  'errors.validation.use_language_code': 'Use um código de idioma como fr ou yo',
  'errors.validation.use_hex_colour': 'Use uma cor hexadecimal de seis algarismos, por exemplo #4f46e5',
  'errors.validation.choose_time_zone': 'Escolha um fuso horário da lista',
  'errors.validation.name_every_level': 'Dê um nome a cada nível',
  'errors.validation.ten_levels_most': 'No máximo dez níveis',
  'errors.validation.workflow_needs_level': 'Um circuito ativado precisa de pelo menos um nível',
  'errors.validation.name_every_department': 'Dê um nome a cada departamento',
  'errors.validation.thirty_departments_most': 'No máximo trinta departamentos',
  'errors.validation.department_listed_once': 'Cada departamento aparece uma só vez',
  'errors.validation.use_currency_code': 'Use um código de moeda de três letras',
  'errors.validation.offer_one_period': 'Ofereça pelo menos um período',
  'errors.validation.default_period_offered': 'O período em que o painel abre tem de ser um dos oferecidos',
  'errors.validation.use_phone_digits': 'Use algarismos, com um + inicial se quiser',
  'errors.validation.use_time_hh_mm': 'Use uma hora no formato HH:MM',
  'errors.validation.required': 'Falta um campo obrigatório',
  'errors.validation.field_required': '{field}: campo obrigatório',
  'errors.validation.invalid': 'A informação indicada não é válida',
  'errors.validation.field_invalid': '{field}: valor inválido',
  'errors.validation.add_item_cart': 'Adicione pelo menos um artigo ao carrinho',
  'errors.validation.add_item_quote': 'Adicione pelo menos um artigo ao orçamento',
  'errors.validation.give_field_label': 'Dê um nome ao campo',
  'errors.validation.label_under_80_characters': 'O nome tem de ter menos de 80 caracteres',
  'errors.validation.field_most_100_choices': 'Um campo pode ter no máximo 100 opções',
  'errors.validation.pattern_under_200_characters': 'O padrão tem de ter menos de 200 caracteres',
  'errors.validation.add_one_garment': 'Adicione pelo menos uma peça',
  'errors.validation.enter_valid_email': 'Escreva um endereço de e-mail válido',
  'errors.validation.username_least_3_characters': 'O nome de utilizador tem de ter pelo menos 3 caracteres',
  'errors.validation.use_username_characters': 'Use letras, números, pontos, hífenes ou sublinhados',
  'errors.validation.password_least_6_characters': 'A palavra-passe tem de ter pelo menos 6 caracteres',
  'errors.validation.pin_4_8_digits': 'O PIN tem de ter 4 a 8 algarismos',
  'errors.validation.assign_one_role': 'Atribua pelo menos uma função',
  'errors.validation.add_one_measurement': 'Adicione pelo menos uma medida',
  'errors.validation.say_why_order_cancelled': 'Diga porque a encomenda é cancelada',
  'errors.validation.choose_weekday_send': 'Escolha o dia da semana do envio',
  'errors.validation.choose_month_day_send': 'Escolha o dia do mês do envio',
  'errors.validation.add_one_recipient': 'Adicione pelo menos um endereço de e-mail ou número de WhatsApp',
  'errors.validation.period_starts_before_ends': 'O período tem de começar antes de terminar',
  'errors.validation.period_five_years_less': 'Escolha um período de cinco anos ou menos',
  'errors.validation.use_https_address':
    'Use um endereço https, ou http só para um servidor na sua própria rede',
  'errors.validation.whole_folder_path': 'Escreva o caminho completo da pasta',
  'errors.validation.use_date_like_2026_01_31': 'Use uma data como 2026-01-31',
  'errors.validation.say_where_fields_go': 'Diga para onde vai cada campo no site',
  'errors.validation.use_woocommerce_property':
    'Use o nome de uma propriedade do WooCommerce, ou meta: e a chave de um campo personalizado',
  'errors.validation.name_connection': 'Dê um nome à ligação',
  'errors.validation.enter_website_address': 'Escreva o endereço do site',
  'errors.validation.consumer_key': 'Cole a chave do cliente completa. Começa por ck_',
  'errors.validation.consumer_secret': 'Cole o segredo do cliente completo. Começa por cs_',
  'errors.validation.use_port_from_1024': 'Use uma porta a partir de 1024',
  'errors.missing.account': 'Essa conta não foi encontrada.',
  'errors.missing.applicant': 'Esse candidato não foi encontrado.',
  'errors.missing.appointment': 'Essa marcação não foi encontrada.',
  'errors.missing.approval_request': 'Esse pedido de aprovação não foi encontrado.',
  'errors.missing.asset': 'Esse bem não foi encontrado.',
  'errors.missing.batch': 'Esse lote não foi encontrado.',
  'errors.missing.bill_materials': 'Essa lista de materiais não foi encontrada.',
  'errors.missing.bin': 'Essa localização não foi encontrada.',
  'errors.missing.branch': 'Essa filial não foi encontrada.',
  'errors.missing.brand': 'Essa marca não foi encontrada.',
  'errors.missing.category': 'Essa categoria não foi encontrada.',
  'errors.missing.client': 'Esse cliente não foi encontrado.',
  'errors.missing.collection': 'Essa coleção não foi encontrada.',
  'errors.missing.conflict': 'Esse conflito não foi encontrado.',
  'errors.missing.consignment': 'Essa consignação não foi encontrada.',
  'errors.missing.consignment_line': 'Essa linha da consignação não foi encontrada.',
  'errors.missing.custom_field': 'Esse campo personalizado não foi encontrado.',
  'errors.missing.customer': 'Esse cliente não foi encontrado.',
  'errors.missing.customer_group': 'Esse grupo de clientes não foi encontrado.',
  'errors.missing.delivery': 'Essa entrega não foi encontrada.',
  'errors.missing.department': 'Esse departamento não foi encontrado.',
  'errors.missing.document': 'Esse documento não foi encontrado.',
  'errors.missing.equipment': 'Esse equipamento não foi encontrado.',
  'errors.missing.expense': 'Essa despesa não foi encontrada.',
  'errors.missing.expense_category': 'Essa categoria de despesa não foi encontrada.',
  'errors.missing.fabric': 'Esse tecido não foi encontrado.',
  'errors.missing.file': 'Esse ficheiro não foi encontrado.',
  'errors.missing.file_field': 'Esse campo para ficheiros não foi encontrado.',
  'errors.missing.fingerprint_face_sign': 'Essa entrada com impressão digital ou rosto não foi encontrada.',
  'errors.missing.fitting': 'Essa prova não foi encontrada.',
  'errors.missing.garment': 'Essa peça não foi encontrada.',
  'errors.missing.generator': 'Esse gerador não foi encontrado.',
  'errors.missing.gift_card': 'Esse cartão-oferta não foi encontrado.',
  'errors.missing.goal': 'Esse objetivo não foi encontrado.',
  'errors.missing.group': 'Esse grupo não foi encontrado.',
  'errors.missing.held_sale': 'Essa venda suspensa não foi encontrada.',
  'errors.missing.holiday': 'Esse feriado não foi encontrado.',
  'errors.missing.invoice': 'Essa fatura não foi encontrada.',
  'errors.missing.item': 'Esse artigo não foi encontrado.',
  'errors.missing.job_opening': 'Essa vaga não foi encontrada.',
  'errors.missing.journal_entry': 'Esse lançamento não foi encontrado.',
  'errors.missing.kitchen_ticket': 'Esse talão de cozinha não foi encontrado.',
  'errors.missing.laundry_ticket': 'Esse talão de lavandaria não foi encontrado.',
  'errors.missing.lay_by': 'Essa reserva não foi encontrada.',
  'errors.missing.layout': 'Essa disposição não foi encontrada.',
  'errors.missing.leave_request': 'Esse pedido de ausência não foi encontrado.',
  'errors.missing.leave_type': 'Esse tipo de ausência não foi encontrado.',
  'errors.missing.line': 'Essa linha não foi encontrada.',
  'errors.missing.look': 'Esse look não foi encontrado.',
  'errors.missing.material': 'Esse material não foi encontrado.',
  'errors.missing.measurement': 'Essa medida não foi encontrada.',
  'errors.missing.measurement_profile': 'Essa ficha de medidas não foi encontrada.',
  'errors.missing.measurement_template': 'Esse modelo de medidas não foi encontrado.',
  'errors.missing.measurements': 'Essas medidas não foram encontradas.',
  'errors.missing.modifier_group': 'Esse grupo de opções não foi encontrado.',
  'errors.missing.numbering_series': 'Essa série de numeração não foi encontrada.',
  'errors.missing.open_shift': 'Esse turno não foi encontrado, ou já não está aberto.',
  'errors.missing.order': 'Essa encomenda não foi encontrada.',
  'errors.missing.order_item': 'Esse artigo da encomenda não foi encontrado.',
  'errors.missing.parent_account': 'Essa conta principal não foi encontrada.',
  'errors.missing.part': 'Essa peça não foi encontrada.',
  'errors.missing.pay_component': 'Essa componente salarial não foi encontrada.',
  'errors.missing.payment_method': 'Essa forma de pagamento não foi encontrada.',
  'errors.missing.payroll_run': 'Esse processamento de salários não foi encontrado.',
  'errors.missing.payslip': 'Esse recibo de salário não foi encontrado.',
  'errors.missing.person': 'Essa pessoa não foi encontrada.',
  'errors.missing.pick_line': 'Essa linha de recolha não foi encontrada.',
  'errors.missing.pick_list': 'Essa lista de recolha não foi encontrada.',
  'errors.missing.piece_rate': 'Esse preço à peça não foi encontrado.',
  'errors.missing.pre_order': 'Essa pré-encomenda não foi encontrada.',
  'errors.missing.printer': 'Essa impressora não foi encontrada.',
  'errors.missing.product': 'Esse produto não foi encontrado.',
  'errors.missing.product_line_index': 'O produto da linha {index} não foi encontrado.',
  'errors.missing.product_line_raw_name': 'O produto “{raw_name}” não foi encontrado.',
  'errors.missing.product_variant': 'Essa variante do produto não foi encontrada.',
  'errors.missing.promotion': 'Essa promoção não foi encontrada.',
  'errors.missing.purchase_order': 'Essa encomenda a fornecedor não foi encontrada.',
  'errors.missing.purchase_order_item': 'Esse artigo da encomenda a fornecedor não foi encontrado.',
  'errors.missing.reminder': 'Esse lembrete não foi encontrado.',
  'errors.missing.repair': 'Essa reparação não foi encontrada.',
  'errors.missing.repair_job': 'Essa reparação não foi encontrada.',
  'errors.missing.requisition': 'Esse pedido de despesa não foi encontrado.',
  'errors.missing.return': 'Essa devolução não foi encontrada.',
  'errors.missing.review': 'Essa avaliação não foi encontrada.',
  'errors.missing.rework': 'Essa correção não foi encontrada.',
  'errors.missing.role': 'Essa função não foi encontrada.',
  'errors.missing.sale': 'Essa venda não foi encontrada.',
  'errors.missing.sale_item': 'Esse artigo da venda não foi encontrado.',
  'errors.missing.service': 'Esse serviço não foi encontrado.',
  'errors.missing.shift': 'Esse turno não foi encontrado.',
  'errors.missing.size_colour': 'Esse tamanho e essa cor não foram encontrados.',
  'errors.missing.stock_count': 'Essa contagem de stock não foi encontrada.',
  'errors.missing.stock_issue': 'Essa saída de stock não foi encontrada.',
  'errors.missing.style': 'Esse modelo não foi encontrado.',
  'errors.missing.supplier': 'Esse fornecedor não foi encontrado.',
  'errors.missing.supplier_return': 'Essa devolução a fornecedor não foi encontrada.',
  'errors.missing.support_request': 'Esse pedido de apoio não foi encontrado.',
  'errors.missing.sync_job': 'Essa alteração à espera de sincronizar não foi encontrada.',
  'errors.missing.section': 'Essa secção não foi encontrada.',
  'errors.missing.table': 'Essa mesa não foi encontrada.',
  'errors.missing.target_table': 'A mesa de destino não foi encontrada.',
  'errors.missing.task': 'Essa tarefa não foi encontrada.',
  'errors.missing.tax_rate': 'Essa taxa de imposto não foi encontrada.',
  'errors.missing.time_entry': 'Esse registo de tempo não foi encontrado.',
  'errors.missing.transfer': 'Essa transferência não foi encontrada.',
  'errors.missing.transfer_line': 'Essa linha não está nesta transferência.',
  'errors.missing.unit': 'Essa unidade não foi encontrada.',
  'errors.missing.user': 'Essa pessoa não foi encontrada.',
  'errors.missing.variant': 'Essa variante não foi encontrada.',
  'errors.missing.variation': 'Essa variante não foi encontrada.',
  'errors.missing.warehouse': 'Esse armazém não foi encontrado.',
  'errors.missing.webhook': 'Esse webhook não foi encontrado.',
  'errors.missing.website_connection': 'Essa ligação ao site não foi encontrada.',
  'errors.missing.worker': 'Esse trabalhador não foi encontrado.',
  'errors.backup.not_written':
    'Não foi possível criar a cópia de segurança. Verifique se se pode escrever na pasta das cópias.',
  'errors.backup.no_room':
    'Não há espaço suficiente no disco para outra cópia. Liberte espaço ou escolha outra pasta em Definições › Cópia de segurança.',
  'errors.backup.no_room_to_restore':
    'Não há espaço suficiente neste computador para copiar essa cópia de segurança. Liberte espaço e tente de novo.',
  'errors.backup.not_copied_whole':
    'A cópia de segurança não pôde ser copiada por inteiro. Verifique a unidade onde está.',
  'errors.backup.already_restoring': 'Já está a ser verificada ou restaurada uma cópia de segurança.',
  'errors.backup.restoring':
    'Está a ser restaurada uma cópia de segurança. Espere até o Zorvaline voltar a abrir.',
  'errors.data_reset.system_data_changed':
    'A limpeza teria mudado dados do sistema ({what}), por isso nada foi removido.',
  'errors.data_reset.backup_failed':
    'A cópia de segurança falhou, por isso nada foi removido. Verifique a pasta das cópias em Definições › Cópia de segurança e tente de novo.',
  'errors.data_reset.cloud_unreachable':
    'Não se consegue chegar à nuvem, por isso nada foi removido: os outros dispositivos enviariam os registos de volta. Ligue-se à Internet e tente de novo.',
  'errors.data_reset.links_broken':
    'Alguns registos ficariam ligados a outros que faltam, por isso nada foi removido.',
  'errors.data_reset.links_unresolved':
    'Não foi possível apurar os registos que dependem da sua escolha, por isso nada foi removido.',
  'errors.data_reset.no_owner_left': 'Não ficaria nenhuma conta de proprietário, por isso nada foi removido.',
  'errors.data_reset.not_acknowledged': 'Confirme que compreende que a limpeza não se pode desfazer.',
  'errors.data_reset.nothing_chosen': 'Escolha pelo menos um grupo de registos a limpar.',
  'errors.data_reset.owner_only': 'Só um proprietário pode limpar os dados.',
  'errors.data_reset.password_needed':
    'A sua conta não tem palavra-passe. Defina primeiro uma em Utilizadores e funções.',
  'errors.data_reset.phrase_mismatch': 'Escreva o nome do negócio exatamente como aparece: {phrase}',
  'errors.data_reset.plan_changed':
    'Outros registos dependem da sua escolha. Verifique a lista de novo antes de confirmar.',
  'errors.data_reset.rows_remain':
    '{count, plural, one {Não foi possível limpar # registo} other {Não foi possível limpar # registos}}, por isso nada foi removido.',
  'errors.data_reset.unknown_group': 'Não há nenhum grupo de registos chamado “{group}”.',
  'errors.data_reset.wrong_password': 'Essa palavra-passe não está certa.',
  'errors.recycle.give_reason_permanently_deleting': 'Indique um motivo para apagar este registo de vez.',
  'errors.recycle.kind_record_cannot_permanently_deleted':
    'Este tipo de registo não pode ser apagado de vez.',
  'errors.recycle.kind_record_cannot_restored': 'Este tipo de registo não pode ser restaurado.',
  'errors.recycle.meta_label_must_deleted_before':
    '{meta_label}: este registo tem de ser apagado antes de poder ser apagado de vez.',
  'errors.recycle.meta_label_not_deleted': '{meta_label}: este registo não está apagado.',
  'errors.recycle.meta_label_still_referenced_other_records':
    '{meta_label}: este registo não pode ser apagado de vez, porque há outros que ainda o usam.',
  'errors.recycle.only_super_admin_someone_granted':
    'Só o proprietário, ou alguém com essa permissão, pode apagar registos de vez.',
  'errors.translations.bad_language': '“{code}” não é um código de idioma. Use duas ou três letras, como yo.',
  'errors.translations.unknown_key': 'Não há nenhum texto chamado “{key}”.',
  'errors.translations.too_long': 'Esse texto é longo demais. Use no máximo 4000 caracteres.',
  'errors.translations.builtin_language': '{name} vem com o Zorvaline e não pode ser removido.',
  'errors.unavailable.backups_in_own_folder':
    'O seu negócio guarda as cópias de segurança apenas na sua própria pasta.',
  'errors.unavailable.not_available': 'Não disponível',
  'errors.unavailable.reveal_file':
    'O ficheiro vai para as transferências do seu navegador, que o pode abrir.',
  'errors.unavailable.outside_storage': 'Esse local fica fora do armazenamento deste negócio.',
  'errors.unavailable.backups_not_included':
    'As cópias de segurança online não estão incluídas para este negócio.',
  'errors.unavailable.backups_not_now':
    'As cópias de segurança na nuvem da Zorvaline não estão disponíveis de momento.',
  'errors.unavailable.no_account': 'Este computador ainda não está ligado a uma conta Zorvaline.',
  'errors.unavailable.platform_no_key':
    'Esta versão não tem chave para verificar as definições da plataforma, por isso funciona sem elas',
  'errors.unavailable.platform_incomplete': 'As definições da plataforma estão incompletas',
  'errors.unavailable.platform_not_signed': 'As definições da plataforma não estão assinadas pela Zorvaline',
  'errors.unavailable.platform_not_settings': 'Isso não são definições da plataforma',
  'errors.unavailable.platform_malformed': 'As definições da plataforma têm um formato errado',
  'errors.unavailable.platform_not_read': 'Não foi possível ler as definições da plataforma',
  'errors.unavailable.platform_not_reached': 'Não foi possível contactar a plataforma',
  'errors.unavailable.platform_not_fetched': 'Não foi possível obter as definições da plataforma',
  'errors.unavailable.biometric_system': 'Não é suportado neste sistema',
  'errors.unavailable.touch_id':
    'Este Mac não tem Touch ID, ou não tem nenhuma impressão digital configurada nas Definições do Sistema',
  'errors.unavailable.windows_hello':
    'O Windows Hello não está configurado neste computador (Definições › Contas › Opções de início de sessão)',
  'errors.outlets.not_carried': '{product} não se vende em {outlet}.',
  'errors.outlets.not_an_outlet': 'Isso não é um ponto de venda desta filial.',
  'errors.license.main_business_type_kept':
    'O tipo de negócio principal não pode ser removido. Escolha primeiro outro.',
  'errors.system.demo_data_already_been_loaded_database': 'Os dados de exemplo já foram carregados.',
  'errors.system.only_web_addresses_opened': 'Só se podem abrir endereços Web.',
  'errors.auth.current_secret_wrong': 'A sua palavra-passe ou o seu PIN atual não está certo.',
  'errors.visibility.not_yours':
    'Este registo é de outra pessoa. Fale com um administrador se precisar de ver os de todos.',
  'errors.visibility.report_compares_people':
    'Este relatório compara pessoas, por isso precisa do direito de ver os registos de todos.',
  'errors.approvals.approved_earlier_level':
    'Aprovou um nível anterior, por isso outra pessoa tem de aprovar este.',
  'errors.approvals.changed_meanwhile':
    '{reference} foi alterado entretanto e soma agora {amount}. Veja-o de novo antes de o aprovar.',
  'errors.approvals.level_approved_by': 'O nível {level}, {name}, é aprovado por {who}.',
  'errors.approvals.who_has_role_or_permissions':
    'alguém com a função {roles} ou com as permissões indicadas ({count})',
  'errors.approvals.who_has_role': 'alguém com a função {roles}',
  'errors.approvals.who_has_permissions': 'alguém com as permissões indicadas ({count})',
  'errors.approvals.who_may': 'alguém com a permissão “{right}”',
  'errors.approvals.no_level_waiting': 'Nenhum nível deste pedido está à espera.',
  'errors.approvals.no_longer_waiting': 'Este pedido já não espera por uma decisão.',
  'errors.approvals.nothing_approved_area': 'Nada se aprova na área “{area}”.',
  'errors.approvals.say_why_being_turned_down': 'Diga porque é recusado.',
  'errors.approvals.someone_else_must_approve': 'Outra pessoa tem de aprovar o que pediu.',
  'errors.auth.account_signs_password_code_from':
    'Esta conta entra com uma palavra-passe e um código da aplicação de autenticação.',
  'errors.auth.assign_least_one_role': 'Atribua pelo menos uma função.',
  'errors.auth.authorization_failed': 'A aprovação falhou. Verifique o PIN ou a palavra-passe.',
  'errors.auth.branch_code_name_required': 'Uma filial precisa de um código e de um nome.',
  'errors.auth.device_cannot_check_fingerprint_face':
    'Este dispositivo não consegue reconhecer uma impressão digital ou um rosto.',
  'errors.auth.fingerprint_face_check_did_not_pass': 'A impressão digital ou o rosto não foi reconhecido.',
  'errors.auth.full_name_required': 'Escreva o nome completo da pessoa.',
  'errors.auth.grant_beyond_your_own': 'Não pode dar permissões que não tem: {permissions}.',
  'errors.auth.holders_role_so_give_them_another':
    '{holders, plural, one {# pessoa tem esta função, por isso dê-lhe outra primeiro.} other {# pessoas têm esta função, por isso dê-lhes outra primeiro.}}',
  'errors.auth.incorrect_pin': 'PIN incorreto.',
  'errors.auth.not_picture': 'Isso não é uma imagem.',
  'errors.auth.last_super_admin':
    'Torne primeiro outra pessoa administrador principal: sem nenhum, ninguém poderia nomear outro.',
  'errors.auth.only_super_admin_grant_super_admin': 'Só um administrador principal pode nomear outro.',
  'errors.auth.organization_not_set_up': 'O negócio ainda não foi configurado.',
  'errors.auth.password_must_least_6_characters': 'Uma palavra-passe tem de ter pelo menos 6 caracteres.',
  'errors.auth.person_not_set_up_sign_device':
    'Esta pessoa não está configurada para entrar neste dispositivo.',
  'errors.auth.pin_must_4_8_digits': 'Um PIN tem de ter 4 a 8 algarismos.',
  'errors.auth.own_secret_under_account':
    'Altere a sua própria palavra-passe ou PIN em “O meu acesso”, onde lhe é pedida a atual.',
  'errors.auth.role_approves':
    'Esta função aprova: {module}. Escolha primeiro quem mais o faz em Definições › Circuitos de aprovação.',
  'errors.auth.too_many_tries': 'Após várias tentativas erradas, a próxima tem de esperar {seconds} s.',
  'errors.two_step.password_first':
    'Defina primeiro uma palavra-passe: com a entrada em dois passos, um PIN sozinho já não chega.',
  'errors.auth.pin_shared':
    'Mais do que uma pessoa tem esse PIN. Aprove com um nome de utilizador e uma palavra-passe.',
  'errors.auth.pin_shared_sign_in':
    'Mais do que uma pessoa tem esse PIN. Escolha primeiro o seu nome, ou entre com a palavra-passe.',
  'errors.auth.provide_pin_username_password':
    'Escreva um PIN, ou um nome de utilizador e uma palavra-passe.',
  'errors.auth.role_beyond_your_own': 'A função {role} tem permissões que não são suas: {permissions}.',
  'errors.auth.role_code_already_exists': 'Já existe uma função com esse nome.',
  'errors.auth.role_name_comes_application_so_cannot':
    '{role_name} vem com o programa, por isso não pode ser apagada.',
  'errors.auth.role_name_required': 'Uma função precisa de um nome.',
  'errors.auth.set_password_pin_new_user': 'Defina uma palavra-passe ou um PIN para uma pessoa nova.',
  'errors.auth.super_admin_role_cannot_modified': 'A função de administrador principal não pode ser mudada.',
  'errors.auth.unknown_permissions': 'Estas permissões não existem: {codes}.',
  'errors.auth.user_not_allowed_authorize_action': 'Essa pessoa não pode aprovar isto.',
  'errors.auth.username_already_taken': 'Esse nome de utilizador já está a ser usado.',
  'errors.auth.username_required': 'Escreva um nome de utilizador.',
  'errors.auth.view_needs_open': 'Ver os registos de todos exige primeiro a permissão de os abrir: {codes}.',
  'errors.auth.you_cannot_disable_your_own_account': 'Não pode desativar a sua própria conta.',
  'errors.auth.you_not_assigned_branch': 'Não está atribuído a essa filial.',
  'errors.auth.only_branch_in_use': 'Esta é a única filial em uso. Abra antes outra.',
  'errors.auth.people_only_in_branch':
    'Estas pessoas só trabalham nesta filial: {names}. Atribua-lhes antes outra filial ou desative as contas.',
  'errors.avatars.avatar_not_one_choices': 'Essa imagem não é uma das opções.',
  'errors.avatars.choose_png_jpg_webp_gif_picture': 'Escolha uma imagem PNG, JPG, WebP ou GIF.',
  'errors.avatars.only_somebody_who_manages_users_change':
    'Só quem gere utilizadores pode mudar a imagem de outra pessoa.',
  'errors.avatars.picture_larger_than_5_mb_choose': 'A imagem tem mais de 5 MB. Escolha uma mais pequena.',
  'errors.biometrics.fingerprint_face_sign_switched_off':
    'A entrada com impressão digital e rosto está desativada.',
  'errors.biometrics.only_owner_somebody_who_manages_users':
    'Só a própria pessoa, ou quem gere utilizadores, pode remover isto.',
  'errors.biometrics.password_not_right': 'Essa palavra-passe não está certa.',
  'errors.biometrics.person_not_set_up_fingerprint_face':
    'Esta pessoa não configurou a entrada com impressão digital ou rosto neste dispositivo.',
  'errors.two_step.code_not_right': 'Esse código não está certo.',
  'errors.two_step.code_not_right_already_been_used': 'Esse código não está certo, ou já foi usado.',
  'errors.two_step.code_not_right_check_phones_clock':
    'Esse código não está certo. Verifique se o relógio do telemóvel está.',
  'errors.two_step.enter_six_digit_code_from_your':
    'Escreva o código de seis algarismos da sua aplicação de autenticação.',
  'errors.two_step.start_setup_first': 'Inicie primeiro a configuração.',
  'errors.two_step.two_step_sign_already_turn_off':
    'A entrada em dois passos já está ativada. Desative-a primeiro para a configurar de novo.',
  'errors.custom_fields.add_least_one_choice': 'Adicione pelo menos uma opção.',
  'errors.custom_fields.another_field_mod_label_already_stored':
    'Outro campo já está guardado como “{fieldKey}” ({mod_label}).',
  'errors.custom_fields.choice_o_label_listed_twice': 'A opção “{o_label}” aparece duas vezes.',
  'errors.custom_fields.choose_allowed_file': 'Escolha um ficheiro {allowed}.',
  'errors.custom_fields.choose_what_kind_field': 'Escolha o tipo de campo.',
  'errors.custom_fields.custom_fields_arrived_shape_could_not':
    'Não foi possível ler os campos personalizados. Feche o formulário e tente de novo.',
  'errors.custom_fields.default_value_error': 'O valor predefinido não serve: {error}',
  'errors.custom_fields.every_choice_needs_label': 'Cada opção precisa de um nome.',
  'errors.custom_fields.field_cannot_move_another_kind_record':
    'Um campo não pode passar para outro tipo de registo.',
  'errors.custom_fields.field_most_100_choices': 'Um campo pode ter no máximo 100 opções.',
  'errors.custom_fields.file_could_not_read': 'Não foi possível ler esse ficheiro.',
  'errors.custom_fields.file_empty': 'Esse ficheiro está vazio.',
  'errors.custom_fields.file_larger_than_limit_choose_smaller':
    'O ficheiro tem mais de {limit}. Escolha um mais pequeno.',
  'errors.custom_fields.file_most_max_custom_file_kb': 'Um ficheiro pode ter no máximo {MAX_CUSTOM_FILE_KB}.',
  'errors.custom_fields.file_not_computer_stays_machine_added':
    'O ficheiro não está neste computador. Fica naquele onde foi adicionado.',
  'errors.custom_fields.file_not_really_extension_file': 'Isso não é mesmo um ficheiro {extension}.',
  'errors.custom_fields.files_type_unknown_cannot_accepted':
    'Não se aceitam ficheiros destes tipos: {unknown}.',
  'errors.custom_fields.give_field_label': 'Dê um nome ao campo.',
  'errors.custom_fields.keep_pattern_under_max_pattern_length':
    'O padrão tem de ter menos de {MAX_PATTERN_LENGTH} caracteres.',
  'errors.custom_fields.limits_amounts_minor_units': 'Escreva os limites como valores em dinheiro.',
  'errors.custom_fields.limits_must_numbers': 'Os limites têm de ser números.',
  'errors.custom_fields.limits_must_whole_numbers': 'Os limites têm de ser números inteiros.',
  'errors.custom_fields.limits_must_whole_numbers_min_more':
    'Os limites têm de ser números inteiros, de {min} ou mais.',
  'errors.custom_fields.machine_name_cannot_change_once_records':
    'O nome interno já não muda quando há registos com respostas.',
  'errors.custom_fields.machine_name_starts_letter_uses_only':
    'O nome interno começa por uma letra e só tem letras minúsculas, algarismos e sublinhados.',
  'errors.custom_fields.n_answered_row_label_archive_instead':
    '{n, plural, one {# registo respondeu} other {# registos responderam}} a {row_label}. Arquive-o em vez disso.',
  'errors.custom_fields.n_chosen_first_label_so_cannot':
    '{n, plural, one {# registo usa} other {# registos usam}} “{first_label}”, por isso não pode ser removido.',
  'errors.custom_fields.one_those_fields_not_kind_record': 'Um desses campos não é deste tipo de registo.',
  'errors.custom_fields.only_somebody_who_manages_mod_label':
    'Só quem gere estes registos pode fazer isto: {mod_label}.',
  'errors.custom_fields.pattern_not_valid_regular_expression': 'O padrão não é uma expressão regular válida.',
  'errors.custom_fields.record_no_identity_keep_answers_under':
    'Guarde primeiro o registo e preencha depois os campos personalizados.',
  'errors.custom_fields.records_answered_field_so_cannot_become':
    'Há registos com respostas neste campo, por isso não pode passar ao tipo {label}.',
  'errors.custom_fields.records_kind_key_cannot_custom_fields':
    'Os registos do tipo “{key}” não podem ter campos personalizados.',
  'errors.custom_fields.role_cannot_see_field_cannot_change':
    'Uma função que não vê um campo não o pode mudar.',
  'errors.custom_fields.shortest_answer_cannot_longer_than':
    'A resposta mais curta não pode ser maior do que a mais longa.',
  'errors.custom_fields.smallest_value_cannot_above_largest':
    'O valor mínimo não pode ser maior do que o máximo.',
  'errors.custom_fields.there_already_field_called_clash_label': 'Já existe um campo chamado {clash_label}.',
  'errors.custom_fields.there_already_field_called_samelabel':
    'Já existe um campo chamado {sameLabel_label} ({mod_label}){archived, select, yes { (arquivado)} other {}}.',
  'errors.custom_fields.there_no_custom_field_fieldkey_mod':
    'Não existe o campo personalizado “{fieldKey}” ({mod_label}).',
  'errors.custom_fields.there_no_role_called_unknown': 'Não existe nenhuma função chamada {unknown}.',
  'errors.custom_fields.you_do_not_permission_change_custom':
    'Não tem permissão para mudar campos personalizados.',
  'errors.custom_fields.you_do_not_permission_change_def': 'Não tem permissão para mudar {def_label}.',
  'errors.custom_fields.you_do_not_permission_see_custom':
    'Não tem permissão para ver campos personalizados.',
  'errors.custom_fields.you_do_not_permission_see_mod':
    'Não tem permissão para ver os campos personalizados destes registos: {mod_label}.',
  'errors.answer.one_option': 'Escolha uma das opções',
  'errors.answer.yes_or_no': 'Escolha sim ou não',
  'errors.answer.unknown_kind': 'Este campo não pode ser respondido',
  'errors.answer.text': 'Escreva um texto',
  'errors.answer.email': 'Escreva um endereço de e-mail, como nome@example.com',
  'errors.answer.phone': 'Escreva um número de telefone: algarismos, espaços, + e parênteses',
  'errors.answer.web_address': 'Escreva um endereço Web, como https://example.com',
  'errors.answer.number': 'Escreva um número',
  'errors.answer.whole_number': 'Escreva um número inteiro',
  'errors.answer.amount': 'Escreva um valor em dinheiro',
  'errors.answer.too_large': 'Esse número é grande demais',
  'errors.answer.date': 'Escreva uma data',
  'errors.answer.time': 'Escreva uma hora, como 14:30',
  'errors.answer.date_and_time': 'Escreva uma data e uma hora',
  'errors.answer.options': 'Escolha entre as opções',
  'errors.answer.file': 'Escolha um ficheiro',
  'errors.answer.format': 'Isto não está no formato esperado',
  'errors.answer.too_short': 'Use pelo menos {count, plural, one {# carácter} other {# caracteres}}',
  'errors.answer.too_long': 'Use no máximo {count, plural, one {# carácter} other {# caracteres}}',
  'errors.answer.decimals': 'Use no máximo {count, plural, one {# casa decimal} other {# casas decimais}}',
  'errors.answer.least': 'Tem de ser, no mínimo, {limit}',
  'errors.answer.most': 'Tem de ser, no máximo, {limit}',
  'errors.answer.choose_least': 'Escolha pelo menos {limit}',
  'errors.answer.choose_most': 'Escolha no máximo {limit}',
  'errors.answer.file_type': 'Escolha um ficheiro {types}',
  'errors.answer.file_size': 'O ficheiro tem mais de {size}',
  'errors.answer.required': 'Isto é obrigatório',
  'errors.answer.must_tick': 'Isto tem de ser assinalado',
  'errors.custom_fields.fill_in': 'Preencha antes de guardar: {fields}',
  'errors.custom_fields.answer_refused': '{field}: {answer_problem}',
  'errors.custom_fields.answer_refused_and_more': '{field}: {answer_problem} (e mais {count})',
  'errors.import.price_rule_twice':
    'Use só um de markup, margin, markup_amount ou margin_amount, não {columns}.',
  'errors.import.unknown_location':
    'Não há nenhuma loja ou armazém chamado “{value}”. Use um nome ou código de Definições › Filiais, ou deixe a coluna vazia.',
  'errors.catalog.margin_too_high': 'Uma margem tem de ser inferior a 100%.',
  'errors.catalog.barcode_barcode_already_used_another': '{name} já tem o código de barras {barcode}.',
  'errors.catalog.batch_number_required': 'Um lote precisa de um número.',
  'errors.catalog.brand_name_required': 'Uma marca precisa de um nome.',
  'errors.catalog.category_name_required': 'Uma categoria precisa de um nome.',
  'errors.catalog.each_component_needs_quantity_greater':
    'Cada componente precisa de uma quantidade maior do que zero.',
  'errors.catalog.minimum_price_cannot_exceed_selling_price':
    'O preço mínimo não pode passar do preço de venda.',
  'errors.catalog.name_required': 'Um produto novo precisa de um nome.',
  'errors.catalog.prices_cannot_negative': 'Os preços não podem ser negativos.',
  'errors.catalog.product_already_exists_enable_update':
    'Este produto já existe. Deixe a importação atualizar produtos existentes para o mudar.',
  'errors.catalog.product_deleted': 'Este produto foi eliminado entretanto e já não pode ser alterado.',
  'errors.catalog.product_name_required': 'Um produto precisa de um nome.',
  'errors.catalog.product_no_longer_exists': 'Esse produto já não existe.',
  'errors.catalog.quantity_cannot_negative': 'Uma quantidade não pode ser negativa.',
  'errors.catalog.sku_sku_already_used_another_product': 'O código {sku} já é usado por outro produto.',
  'errors.catalog.something_cannot_made_out_itself': 'Uma coisa não pode ser feita de si própria.',
  'errors.catalog.component_has_variants':
    '{name} tem variantes e nada aqui diz qual delas usar. Escolha um produto sem variantes.',
  'errors.catalog.component_of_set':
    '{name} faz parte de {set}, que então já não poderia ser vendido. Retire-o de lá primeiro.',
  'errors.catalog.still_in_stock':
    '{name} ainda está em stock. Ponha primeiro o stock a 0, para que o seu valor saia também das contas.',
  'errors.catalog.stock_in_other_unit':
    '{name} está em stock, e 1 {unit} contém outra quantidade. Ponha o stock a 0 antes de o contar nessa unidade.',
  'errors.catalog.component_is_set': '{name} já é feito de outros produtos. Adicione esses em vez dele.',
  'errors.catalog.ingredient_of_option':
    'A opção “{option}” gasta {name} e então não poderia dizer qual peça usar. Retire-o de lá primeiro.',
  'errors.catalog.there_already_brand_called_input_name': 'Já existe uma marca chamada {input_name}.',
  'errors.catalog.there_already_unit_called_input_name': 'Já existe uma unidade chamada {input_name}.',
  'errors.catalog.two_these_made_out_each_other': 'Dois destes são feitos um do outro.',
  'errors.catalog.unit_name_required': 'Uma unidade precisa de um nome.',
  'errors.catalog.variant_name_required': 'Uma variante precisa de um nome.',
  'errors.catalog.variant_sku_sku_already_exists': 'Já existe uma variante com o código {sku}.',
  'errors.import.ambiguous_name':
    'Há mais do que um produto chamado “{name}”. Indique o código ou o código de barras.',
  'errors.import.bad_change': '“{value}” não é uma mudança de preço.',
  'errors.import.check_gone': 'Essa verificação terminou. Escolha o ficheiro de novo.',
  'errors.import.check_incomplete':
    'O ficheiro não foi verificado até ao fim, por isso nada foi importado. Escolha o ficheiro de novo.',
  'errors.import.duplicate_in_file': '{column} “{value}” já está na linha {row}.',
  'errors.import.name_twice':
    '“{name}” também está na linha {row}. Escreva nos nomes o que os distingue, como o tamanho, ou ponha tudo numa linha.',
  'errors.import.no_identifier':
    'Esta linha não tem código, código de barras nem nome para encontrar o produto.',
  'errors.import.not_a_number': '{column}: “{value}” não é um número.',
  'errors.import.not_yes_no': '{column}: “{value}” não é sim nem não.',
  'errors.import.unknown_pack':
    'Quantas peças há em um “{unit}”? Escreva a quantidade e o custo por peça, ou adicione a unidade ao produto.',
  'errors.import.price_of_pack':
    'O código de barras {barcode} é de um pacote de {count}. Indique os preços de uma unidade, com o código dela.',
  'errors.import.several_barcodes':
    '“{value}” são vários códigos de barras. Deixe um aqui e adicione os outros depois ao produto.',
  'errors.import.two_columns':
    'As colunas “{first}” e “{second}” dão ambas {column}, e diferem. Apague ou mude o nome de uma delas na folha de cálculo, ou ponha uma lista por baixo da outra, e escolha o ficheiro de novo.',
  'errors.import.lost_digits':
    '{column}: uma folha de cálculo pôs zeros no lugar dos últimos algarismos de “{value}”. Copie de novo a coluna do ficheiro original, e formate-a antes como texto.',
  'errors.import.code_of_other':
    '{code} é aqui o código de {known}, e não de {name}. Pode ser o do fornecedor. Corrija-o, ou ponha essa coluna de parte abaixo.',
  'errors.import.product_twice': '{name} aparece duas vezes no ficheiro.',
  'errors.import.code_as_date':
    '{column}: a folha de cálculo transformou o código na data “{value}”. Formate lá essa coluna como texto, escreva o código de novo e guarde o ficheiro.',
  'errors.import.too_many_cells':
    'A linha {row} tem mais valores do que cabeçalhos, por isso ficariam nas colunas erradas. Corrija-a numa folha de cálculo e guarde o ficheiro de novo.',
  'errors.import.unsure_letters':
    'Não foi possível ler com certeza as letras deste ficheiro. Guarde-o na folha de cálculo como “CSV UTF-8” e escolha-o de novo.',
  'errors.import.formula_error':
    '{column}: uma fórmula da folha de cálculo falhou e deixou “{value}”. Corrija-a lá e guarde o ficheiro de novo.',
  'errors.import.lost_letters':
    '{column}: “{value}” perdeu as suas letras. Guarde o ficheiro na folha de cálculo como “CSV UTF-8” e escolha-o de novo.',
  'errors.import.shortened_number':
    '{column}: a folha de cálculo abreviou “{value}”. Mostre lá essa coluna como números inteiros e guarde o ficheiro de novo.',
  'errors.import.too_many_rows': 'Um ficheiro pode ter no máximo {max} linhas.',
  'errors.import.workbook':
    'Isto é um livro de cálculo. Guarde-o como ficheiro CSV na sua folha de cálculo e escolha esse.',
  'errors.import.unknown_supplier':
    'Não há nenhum fornecedor chamado “{value}”. Adicione-o primeiro, ou ponha essa coluna de parte abaixo.',
  'errors.import.unknown_tax_rate':
    'Não há nenhuma taxa de imposto “{value}”. Adicione-a em Definições › Pagamentos e imposto, ou escreva no ficheiro a percentagem de uma que já tenha.',
  'errors.modifiers.add_least_one_option_group': 'Adicione pelo menos uma opção ao grupo.',
  'errors.modifiers.give_group_name': 'Dê um nome ao grupo.',
  'errors.modifiers.ingredient_o_name_not_catalogue': 'O ingrediente de {o_name} não está no catálogo.',
  'errors.modifiers.ingredient_has_serials':
    '{name} vende-se por número de série, por isso uma opção não pode gastá-lo. Venda-o sozinho ou num conjunto.',
  'errors.modifiers.o_name_group_twice': '{o_name} aparece duas vezes no grupo.',
  'errors.modifiers.only_max_select_ticked_start': 'Só {max_select} podem estar assinaladas de início.',
  'errors.modifiers.price_o_name_not_valid': 'O preço de {o_name} não é válido.',
  'errors.modifiers.product_name_m_name_no_longer': '{product_name}: {m_name} já não é oferecido.',
  'errors.modifiers.product_name_m_name_not_offered':
    '{product_name}: {m_name} não é oferecido com este produto.',
  'errors.modifiers.product_name_problem': '{product_name}: {problem}',
  'errors.modifiers.say_how_much_ingredient_o_name': 'Diga quanto do ingrediente leva {o_name}.',
  'errors.promotions.another_live_promotion_already_uses': 'Outra promoção em curso já usa este código.',
  'errors.promotions.buy_x_get_y_needs_both':
    'Compre X, leve Y precisa de um número a comprar e de um número grátis.',
  'errors.promotions.coupon_code_required': 'Um cupão precisa de um código.',
  'errors.promotions.days_numbered_1_monday_7_sunday':
    'Os dias têm números de 1 (segunda-feira) a 7 (domingo).',
  'errors.promotions.end_time_like_19_00': 'Escreva a hora de fim como 19:00.',
  'errors.promotions.percentage_cannot_exceed_100': 'Uma percentagem não pode passar de 100.',
  'errors.promotions.promotion_name_required': 'Uma promoção precisa de um nome.',
  'errors.promotions.start_time_like_17_00': 'Escreva a hora de início como 17:00.',
  'errors.promotions.value_cannot_negative': 'Um valor não pode ser negativo.',
  'errors.units.not_for_product':
    '{product} não se conta nessa unidade. Adicione-a primeiro em Unidades e conversões.',
  'errors.units.same_as_stock': '{unit} já é a unidade em que se guarda {product}.',
  'errors.units.bad_factor': 'Diga quantos {stock} tem um {unit}: um número acima de zero.',
  'errors.units.twice': '{unit} aparece duas vezes em {product}.',
  'errors.units.needs_decimals':
    'A unidade {stock} tem de permitir partes (como 0,5) para {unit} funcionar, porque 1 {unit} não é um número inteiro de {stock}.',
  'errors.units.no_stock_unit':
    'Dê primeiro a {product} a sua própria unidade; as conversões contam-se a partir dela.',
  'errors.inventory.warehouses_hold_stock':
    'Ainda há stock em {places}. Passe-o para o armazém principal de cada filial antes de desativar os armazéns.',
  'errors.inventory.warehouses_in_transit':
    'Ainda há stock a caminho entre armazéns ({count}). Receba-o antes de desativar os armazéns.',
  'errors.inventory.add_least_one_item': 'Adicione pelo menos um artigo.',
  'errors.inventory.approver_not_active_user': 'Quem aprova não é um utilizador ativo.',
  'errors.inventory.bin_code_required': 'Uma localização precisa de um código.',
  'errors.inventory.count_already_being_applied': 'Esta contagem já está a ser aplicada.',
  'errors.inventory.count_already_completed': 'Esta contagem já foi concluída.',
  'errors.inventory.before_count':
    'Ainda nada foi registado. Tente de novo quando souber se esta mercadoria chegou ou saiu antes da contagem.',
  'errors.inventory.moved_by_hand':
    'Ainda nada foi registado. Tente de novo quando souber se esta mercadoria já foi somada ou retirada à mão.',
  'errors.inventory.count_being_applied_right_now': 'Esta contagem está a ser aplicada neste momento.',
  'errors.inventory.count_moves_more_stock_value_than':
    'Esta contagem muda mais valor de stock do que é permitido sem aprovação.',
  'errors.inventory.count_needs_approval': 'Esta contagem tem de ser aprovada antes de ser aplicada.',
  'errors.inventory.count_no_longer_open': 'Esta contagem já não está em aberto.',
  'errors.inventory.count_not_running': 'Esta contagem não está a ser aplicada.',
  'errors.inventory.movement_quantity_must_non_zero_number':
    'Um movimento precisa de uma quantidade diferente de zero.',
  'errors.inventory.no_change_quantity': 'Isso não muda a quantidade.',
  'errors.inventory.not_kept_in_stock': '{name} não tem stock, por isso não pode ser acrescentado.',
  'errors.inventory.no_warehouse_configured': 'Não há nenhum armazém configurado para esta filial.',
  'errors.inventory.not_enough_stock_p_name_available':
    'Não há stock suficiente de {p_name}: {before} disponíveis.',
  'errors.inventory.not_enough_stock_selected_batch': 'Não há stock suficiente no lote escolhido.',
  'errors.inventory.not_enough_stock_selected_bin': 'Não há stock suficiente na localização escolhida.',
  'errors.inventory.nothing_been_counted_yet_enter_least':
    'Ainda nada foi contado. Escreva pelo menos uma quantidade.',
  'errors.inventory.only_draft_transfers_edited': 'Só se podem editar transferências em rascunho.',
  'errors.inventory.quantities_must_positive': 'As quantidades têm de ser maiores do que zero.',
  'errors.inventory.source_destination_warehouses_must_differ': 'Escolha dois armazéns diferentes.',
  'errors.inventory.transfer_already_been_dispatched': 'Esta transferência já foi expedida.',
  'errors.inventory.transfer_must_dispatched_before_received':
    'Uma transferência tem de ser expedida antes de ser recebida.',
  'errors.inventory.user_not_allowed_approve_stock': 'Essa pessoa não pode aprovar alterações de stock.',
  'errors.inventory.write_off_adds_stock':
    'Um abate retira stock. {quantity} é mais do que os {available} que há.',
  'errors.inventory.warehouse_code_name_required': 'Um armazém precisa de um código e de um nome.',
  'errors.serials.enter_least_one_serial_number': 'Escreva pelo menos um número de série.',
  'errors.serials.input_name_sold_serial_number_choose':
    '{input_name} vende-se por número de série. Escolha {quantity}.',
  'errors.serials.input_name_tracked_serial_number_quantity':
    '{input_name} controla-se por número de série: {quantity} recebidos, {length} escritos.',
  'errors.serials.only_onshelf_product_name_shelf_known':
    'Só há {onShelf} de {product_name} na prateleira, {known} deles já conhecidos, por isso podem adicionar-se mais {count}.',
  'errors.serials.product_name_not_tracked_serial_number':
    '{product_name} não se controla por número de série.',
  'errors.serials.s_already_record_product': '{s} já está registado para este produto.',
  'errors.serials.s_list_twice': '{s} aparece duas vezes na lista.',
  'errors.serials.same_serial_input_name_twice':
    'O mesmo número de série de {input_name} foi escolhido duas vezes.',
  'errors.serials.serial_already_been_sold': '{serial} já foi vendido.',
  'errors.serials.of_other_variant': '{serial} pertence a outra variante, não a {input_name}.',
  'errors.serials.not_here': '{serial} não está em estoque aí.',
  'errors.serials.more_than_pieces': 'Escolha no máximo {quantity} números de série: não saem mais peças.',
  'errors.serials.serial_not_record_input_name': '{serial} não está registado para {input_name}.',
  'errors.stock_issues.batch_name_not_store_being_issued':
    'Esse lote de {it_name} não está no armazém que o entrega.',
  'errors.stock_issues.choose_department_warehouse_stock':
    'Escolha o departamento ou o armazém a que se destina o stock.',
  'errors.stock_issues.choose_selling_point_stock_going': 'Escolha o ponto de venda para onde vai o stock.',
  'errors.stock_issues.choose_which_p_name_wanted': 'Escolha que {p_name} é preciso.',
  'errors.stock_issues.from_name_purpose_word_not_store':
    '{from_name} é {purpose, select, selling {um ponto de venda} other {um local de transformação}}, não um armazém de entrega.',
  'errors.stock_issues.hand_over_least_one_item_cancel': 'Entregue pelo menos um artigo, ou cancele a saída.',
  'errors.stock_issues.issue_already_been_handed_over_closed': 'Esta saída já foi entregue ou fechada.',
  'errors.stock_issues.issue_approved_before_store_hands':
    'Uma saída tem de ser aprovada antes de o armazém a entregar.',
  'errors.stock_issues.more_name_than_asked_cannot_handed':
    'Não se pode entregar mais {it_name} do que foi pedido.',
  'errors.stock_issues.more_name_than_handed_over_cannot':
    'Não se pode receber mais {it_name} do que foi entregue.',
  'errors.stock_issues.name_purpose_word_stock_value_goes':
    '{wanted, select, selling {O stock para vender vai para um ponto de venda, e {to_name} não o é.} other {O stock para usar vai para um local de transformação, e {to_name} não o é.}}',
  'errors.stock_issues.only_issue_nobody_approved_handed_over':
    'Só se pode mudar uma saída que ninguém aprovou nem entregou.',
  'errors.stock_issues.only_issue_not_been_handed_over':
    'Só se pode parar uma saída que ainda não foi entregue.',
  'errors.stock_issues.only_issue_waiting_approval_approved':
    'Só se pode aprovar uma saída à espera de aprovação.',
  'errors.stock_issues.only_left_name_come_back_what':
    'Só se podem devolver {left} de {it_name} do que foi entregue.',
  'errors.stock_issues.only_person_who_asked_approver_cancel':
    'Só quem pediu, ou quem aprova, pode cancelar.',
  'errors.stock_issues.only_person_who_asked_approver_change': 'Só quem pediu, ou quem aprova, pode mudar.',
  'errors.stock_issues.only_stock_arrived_been_issued_use': 'Só se pode devolver stock que já chegou.',
  'errors.stock_issues.only_stock_way_warehouse_signed':
    'Só se assina a receção de stock a caminho de um armazém.',
  'errors.stock_issues.p_name_not_kept_stock_so': '{p_name} não tem stock, por isso não pode ser entregue.',
  'errors.stock_issues.quantities_handed_over_cannot_less_than':
    'Uma quantidade entregue não pode ser inferior a zero.',
  'errors.stock_issues.quantities_must_more_than_nothing': 'As quantidades têm de ser maiores do que zero.',
  'errors.stock_issues.quantities_received_cannot_less_than':
    'Uma quantidade recebida não pode ser inferior a zero.',
  'errors.stock_issues.quantities_returned_cannot_less_than':
    'Uma quantidade devolvida não pode ser inferior a zero.',
  'errors.stock_issues.say_how_much_something_coming_back': 'Diga quanto é devolvido.',
  'errors.stock_issues.say_why_being_cancelled': 'Diga porque é cancelado.',
  'errors.stock_issues.somebody_other_than_person_who_asked':
    'Outra pessoa que não a que pediu tem de aprovar.',
  'errors.stock_issues.stock_go_somewhere_other_than_store':
    'O stock tem de ir para um local diferente do armazém de onde sai.',
  'errors.stock_issues.stock_issuing_switched_off_manager_turn':
    'As saídas de stock estão desativadas. Um administrador pode ativá-las nas Definições.',
  'errors.stock_issues.stock_left_store_brought_back_return':
    'O stock já saiu do armazém. Volta com uma devolução.',
  'errors.stock_issues.you_not_allowed_see_stock_issues': 'Não tem permissão para ver saídas de stock.',
  'errors.stock_issues.you_not_allowed_what': 'Não tem permissão para fazer isto ({permission}).',
  'errors.warehouse.add_least_one_line_pick': 'Adicione pelo menos uma linha a recolher.',
  'errors.warehouse.bin_b_code_no_longer_use': 'A localização {b_code} já não está em uso.',
  'errors.warehouse.bin_belongs_different_warehouse': 'Essa localização é de outro armazém.',
  'errors.warehouse.bin_from_code_holds_only_available': 'A localização {from_code} só tem {available}.',
  'errors.warehouse.bin_holds_only_available': 'A localização só tem {available}.',
  'errors.warehouse.choose_bin_line_picked_from': 'Escolha a localização de onde se recolhe a linha.',
  'errors.warehouse.choose_different_destination_bin': 'Escolha outra localização para a arrumar.',
  'errors.warehouse.only_free_unit_s_free_pick': 'Só há {free} livres para recolher.',
  'errors.warehouse.only_quantity_left_pick_line': 'Só faltam recolher {quantity} nesta linha.',
  'errors.warehouse.only_unassigned_unit_s_waiting_put': 'Só há {unassigned} à espera de arrumação.',
  'errors.warehouse.only_unstarted_pick_list_edited':
    'Só se pode editar uma lista de recolha que ninguém começou.',
  'errors.warehouse.pick_list_no_longer_being_picked': 'Esta lista já não está em recolha.',
  'errors.warehouse.picked_quantity_must_greater_than_zero':
    'A quantidade recolhida tem de ser maior do que zero.',
  'errors.warehouse.pl_status_pick_list_cannot_marked':
    'Uma lista de recolha {pl_status, select, open {em aberto} picking {em recolha} picked {recolhida} packed {embalada} dispatched {expedida} other {cancelada}} não pode ser marcada como {status, select, packed {embalada} dispatched {expedida} other {cancelada}}.',
  'errors.warehouse.put_away_quantity_must_greater_than':
    'A quantidade arrumada tem de ser maior do que zero.',
  'errors.warehouse.not_sold_with': 'A venda {receipt} não retirou nenhum destes artigos deste armazém.',
  'errors.warehouse.sale_undone':
    'Estes artigos já não estão vendidos, ou outro computador envia-os. Cancele esta lista e eles voltam às suas localizações.',
  'errors.warehouse.quantities_must_greater_than_zero': 'As quantidades têm de ser maiores do que zero.',
  'errors.invoices.not_allowed_convert': 'Não tem permissão para transformar orçamentos em vendas',
  'errors.customer_groups.group_needs_name': 'Um grupo precisa de um nome.',
  'errors.customer_groups.group_price_cannot_negative': 'Um preço de grupo não pode ser negativo.',
  'errors.customer_groups.there_already_group_called_name': 'Já existe um grupo chamado {name}.',
  'errors.customers.customer_does_not_enough_points': 'O cliente não tem pontos suficientes.',
  'errors.customers.customer_group_no_longer_exists': 'Esse grupo de clientes já não existe.',
  'errors.customers.terms_need_approval':
    'Um supervisor tem de aprovar o grupo, o nível, o limite de crédito e o prazo de pagamento de um cliente.',
  'errors.customers.customer_name_required': 'Um cliente precisa de um nome.',
  'errors.customers.customer_still_owes_balance_cannot':
    'Este cliente ainda tem dívidas e não pode ser apagado.',
  'errors.customers.email_address_not_valid': 'Esse endereço de e-mail não é válido.',
  'errors.customers.phone_number_already_belongs_dup_name': 'Esse número de telefone já é de {dup_name}.',
  'errors.customers.import_value_too_long': 'A coluna “{field}” tem mais de {max} caracteres.',
  'errors.customers.walk_in_has_no_points': 'O cliente de balcão não pode juntar pontos.',
  'errors.customers.walk_customer_cannot_deleted': 'O cliente de balcão não pode ser apagado.',
  'errors.giftcards.batch_choose_group': 'Escolha o grupo a que se destinam os cartões.',
  'errors.giftcards.batch_code_clash': 'Não foi possível criar os códigos sem repetir algum. Tente de novo.',
  'errors.giftcards.batch_count_required': 'Escreva quantos cartões criar.',
  'errors.giftcards.batch_no_customers': 'Não há clientes a quem dar um cartão.',
  'errors.giftcards.batch_too_many': 'Crie no máximo {max} cartões de cada vez.',
  'errors.giftcards.card_already_cancelled': 'Este cartão já foi cancelado.',
  'errors.giftcards.needs_money_or_approval':
    'Coloque o dinheiro na sua gaveta ou peça a um supervisor que aprove o cartão.',
  'errors.giftcards.card_been_cancelled': 'Este cartão foi cancelado.',
  'errors.giftcards.card_belongs_owner_name_select_them':
    'Este cartão é de {owner_name}. Escolha essa pessoa como cliente para o usar.',
  'errors.giftcards.card_nothing_left': 'Já não há nada neste cartão.',
  'errors.giftcards.card_only_balance_left': 'Só restam {balance} neste cartão.',
  'errors.giftcards.card_only_group_name_select_member':
    'Este cartão é só para {group_name}. Escolha um membro do grupo para o usar.',
  'errors.giftcards.card_payment_something': 'Escreva quanto retirar do cartão.',
  'errors.giftcards.card_worth_something': 'Escreva quanto vale o cartão.',
  'errors.giftcards.enter_what_being_added_card': 'Escreva quanto se acrescenta ao cartão.',
  'errors.giftcards.give_card_one_customer_one_group':
    'Dê o cartão a um cliente ou a um grupo, não aos dois.',
  'errors.giftcards.no_gift_card_voucher_code': 'Não há nenhum cartão-oferta ou vale com esse código.',
  'errors.giftcards.pay_back_otherwise':
    'O cartão que pagou esta venda foi cancelado ou expirou. Faça uma devolução e escolha outra forma de devolver o dinheiro.',
  'errors.giftcards.say_why_card_being_cancelled': 'Diga porque o cartão é cancelado.',
  'errors.giftcards.there_already_card_code_code': 'Já existe um cartão com o código {code}.',
  'errors.giftcards.value_expired_expires':
    'Este {kind, select, voucher {vale} other {cartão-oferta}} expirou em {expires_at}.',
  'errors.giftcards.walk_in_cannot_hold_card':
    'Escolha um cliente com nome. O cliente de balcão não pode ter um cartão.',
  'errors.giftcards.voucher_issued_one_value_not_topped':
    'Um vale é emitido com um só valor e não pode ser carregado.',
  'errors.invoices.add_least_one_item_quote': 'Adicione pelo menos um artigo ao orçamento.',
  'errors.invoices.became_sale_void_instead':
    'O orçamento {invoice_no} passou à venda {receipt_no}. Anule antes essa venda.',
  'errors.invoices.cancelled_quote_cannot_sent': 'Um orçamento cancelado não pode ser enviado.',
  'errors.invoices.choose_named_customer_quote_not_walk':
    'Escolha um cliente com nome. Um orçamento não é para o cliente de balcão.',
  'errors.invoices.customer_name_no_email_address_send':
    '{customer_name} não tem endereço de e-mail para o envio.',
  'errors.invoices.expiry_date_cannot_before_invoice_date':
    'Um orçamento não pode expirar antes do dia em que é emitido.',
  'errors.invoices.give_reason_cancelling_quote': 'Indique um motivo para cancelar o orçamento.',
  'errors.invoices.invoice_invoice_no_already_become_sale': 'O orçamento {invoice_no} já passou a venda.',
  'errors.invoices.invoice_invoice_no_already_cancelled': 'O orçamento {invoice_no} já foi cancelado.',
  'errors.invoices.invoice_invoice_no_cancelled': 'O orçamento {invoice_no} foi cancelado.',
  'errors.invoices.invoice_invoice_no_expired_valid_until':
    'O orçamento {invoice_no} expirou em {valid_until}.',
  'errors.invoices.laid_by': 'O orçamento {invoice_no} está na reserva {reference}. Termine-a na caixa.',
  'errors.invoices.invoice_invoice_no_no_longer_changed': 'O orçamento {invoice_no} já não pode ser mudado.',
  'errors.invoices.quote_already_become_sale': 'Este orçamento já passou a venda.',
  'errors.invoices.sale_voided_so_cannot_fulfil_quote':
    'Essa venda foi anulada, por isso não pode cumprir o orçamento.',
  'errors.privacy.say_why_record_usually_asked_forgotten':
    'Diga porquê, para ficar registado. Normalmente: pediu para ser esquecido.',
  'errors.privacy.open_debt': 'O cliente deve dinheiro na conta',
  'errors.privacy.open_credit': 'A loja deve dinheiro a este cliente',
  'errors.privacy.open_lay_by': 'O cliente tem artigos reservados com sinal',
  'errors.privacy.open_consignment': 'O cliente tem artigos da loja em consignação',
  'errors.privacy.open_work': 'Há trabalhos por terminar para este cliente: {numbers}',
  'errors.privacy.settle_first_open': 'Resolva isto primeiro: {open}.',
  'errors.privacy.walk_customer_not_person': 'O cliente de balcão não é uma pessoa, por isso não tem dados.',
  'errors.receivables.account_cannot_pay_account':
    'Uma conta não pode pagar outra conta. Escolha dinheiro, cartão ou transferência.',
  'errors.receivables.card_cannot_pay_account': 'Um cartão-oferta ou vale não serve para pagar uma conta.',
  'errors.receivables.covered_by_cheque': '{name} já entregou um cheque por tudo o que deve.',
  'errors.receivables.credit_not_allowed': 'A venda a crédito está desativada.',
  'errors.receivables.email_off': 'O e-mail não está configurado. Ative-o em Definições › Notificações.',
  'errors.receivables.more_than_owed': '{name} só deve {balance}.',
  'errors.receivables.no_email': '{name} não tem endereço de e-mail.',
  'errors.receivables.no_phone': '{name} não tem número de telefone.',
  'errors.receivables.nothing_owed': '{name} não deve nada.',
  'errors.receivables.opted_out': '{name} pediu para não receber lembretes.',
  'errors.receivables.payment_already_voided': 'Esse pagamento já foi anulado.',
  'errors.receivables.payment_missing': 'Esse pagamento não foi encontrado.',
  'errors.receivables.sale_not_owing': 'Não há nada em dívida nessa venda.',
  'errors.receivables.sms_off': 'Os SMS não estão configurados. Ative-os em Definições › Notificações.',
  'errors.receivables.void_has_payments':
    'Há pagamentos registados nesta venda, por isso não pode ser anulada. Use uma devolução.',
  'errors.accounting.account_cannot_sit_under_itself_under':
    'Uma conta não pode ficar debaixo de si própria, nem de uma das suas subcontas.',
  'errors.accounting.account_code_already_exists': 'Já existe uma conta com o código {code}.',
  'errors.accounting.account_name_children_sub_accounts_under':
    '{account_name} tem {children, plural, one {# subconta. Mova-a ou remova-a primeiro.} other {# subcontas. Mova-as ou remova-as primeiro.}}',
  'errors.accounting.account_name_used_application_itself':
    '{account_name} é usada pelo próprio programa, por isso não pode ser removida.',
  'errors.accounting.account_name_used_entries_posted_so':
    '{account_name} tem {used, plural, one {# lançamento} other {# lançamentos}}, por isso não pode ser removida.',
  'errors.accounting.account_name_where_something_being_posted':
    '{account_name} está a receber lançamentos. Escolha primeiro outra conta para eles.',
  'errors.accounting.account_needs_code': 'Uma conta precisa de um código.',
  'errors.accounting.account_needs_name': 'Uma conta precisa de um nome.',
  'errors.accounting.before_name_used_application_itself_so':
    '{before_name} é usada pelo próprio programa, por isso o código e o tipo não podem mudar.',
  'errors.accounting.journal_entry_not_balanced_debits_debits':
    'O lançamento não bate certo: débitos {debits}, créditos {credits}.',
  'errors.accounting.journal_no_lines': 'Um lançamento precisa de pelo menos uma linha com um valor.',
  'errors.accounting.memo_required': 'Diga para que é o lançamento.',
  'errors.accounting.parent_name_holds_parent_type_accounts':
    '{parent_name} só pode ter debaixo dela contas de {parent_type, select, asset {ativo} liability {passivo} equity {capital próprio} income {rendimento} other {gasto}}.',
  'errors.accounting.role_not_something_application_posts': '“{role}” não é algo que o programa lance.',
  'errors.accounting.sub_accounts_different_type_so_account':
    'As suas subcontas são de outro tipo, por isso esta conta tem de manter o seu.',
  'errors.accounting.there_no_account_code': 'Não há nenhuma conta com o código {code}.',
  'errors.accounting.unknown_account_code': 'Não há nenhuma conta com o código {code} para lançar.',
  'errors.cash.amount_must_greater_than_zero': 'O valor tem de ser maior do que zero.',
  'errors.cash.cash_difference_exceeds_allowed_limit':
    'A diferença de caixa passa do limite permitido. Um supervisor tem de a aprovar.',
  'errors.cash.correction_needs_approval':
    'Um supervisor tem de aprovar a correção do fundo de caixa ou da contagem.',
  'errors.cash.place_changed':
    'Essa gaveta, ou o dinheiro movido à mão, mudou entretanto. Escolha de novo de onde veio ou para onde foi este dinheiro.',
  'errors.cash.say_whose_drawer': 'Diga de quem é a gaveta deste dinheiro.',
  'errors.cash.open_shift_before_recording_cash': 'Abra um turno antes de registar dinheiro.',
  'errors.cash.opening_float_cannot_negative': 'Um fundo de caixa não pode ser negativo.',
  'errors.cash.reason_required': 'Indique um motivo.',
  'errors.cash.shift_already_closed': 'Este turno já está fechado.',
  'errors.cash.you_already_open_shift': 'Já tem um turno aberto.',
  'errors.cash.you_only_close_your_own_shift': 'Só pode fechar o seu próprio turno.',
  'errors.notifications_handlers.device_cannot_store_password_safely_so':
    'Este dispositivo não consegue guardar uma palavra-passe em segurança, por isso ela não foi guardada.',
  'errors.notifications_handlers.report_does_not_exist': 'Esse relatório não existe.',
  'errors.push.no_token': 'Este dispositivo não deu o que é preciso para as notificações.',
  'errors.report_schedules.choose_account': 'Escolha o cliente ou fornecedor cujo extrato será enviado.',
  'errors.report_schedules.schedule_never_comes_round':
    'Este envio nunca chega a acontecer. Escolha pelo menos um dia.',
  'errors.report_schedules.schedule_no_longer_exists': 'Esse envio programado já não existe.',
  'errors.report_schedules.send_time_not_valid_time': 'A hora de envio não é uma hora válida.',
  'errors.support.describe_what_happened_so_somebody_act':
    'Descreva o que aconteceu, para que alguém possa tratar disso.',
  'errors.support.request_already_closed': 'Este pedido já está fechado.',
  'errors.support.say_few_words_what_problem': 'Diga em poucas palavras qual é o problema.',
  'errors.webhooks.address_must_start_https': 'O endereço tem de começar por https://.',
  'errors.webhooks.choose_least_one_thing_announce': 'Escolha pelo menos um acontecimento a enviar.',
  'errors.webhooks.paused': 'Este webhook está em pausa. Retome-o para enviar um teste.',
  'errors.webhooks.not_web_address': 'Isso não é um endereço Web.',
  'errors.trade.work_changed':
    '{ref} mudou desde que foi aberto na caixa. Abra-o de novo para cobrar o que se deve agora',
  'errors.trade.owed_changed':
    'O que se deve em {ref} mudou de {before} para {owed} desde que foi aberto na caixa. Verifique se entretanto foi pago um sinal',
  'errors.trade.work_not_here': '{ref} ainda não chegou a este computador. Anule o sinal onde foi recebido',
  'errors.trade.nothing_owing': 'Não há nada em dívida em {ref}',
  'errors.trade.deposit_more_than_owing': 'O sinal é maior do que o que ainda se deve em {ref}',
  'errors.trade.deposit_more_than_total':
    'O sinal é maior do que o total de {ref}. Abra {ref} e anule o sinal para o devolver; depois, cobre.',
  'errors.trade.deposit_already_used':
    'O sinal de {ref} já foi descontado no seu saldo. Anule antes essa venda',
  'errors.trade.deposit_on_its_own':
    'Um sinal recebe-se em separado: conclua ou suspenda primeiro esta venda e receba depois o sinal',
  'errors.trade.deposit_not_found': 'Sinal não encontrado',
  'errors.trade.not_in_practice': 'O modo de treino não recebe sinais',
  'errors.trade.deposit_amount_required': 'Escreva o valor do sinal',
  'errors.trade.deposit_in_own_currency': 'Receba o sinal na moeda da própria loja',
  'errors.trade.deposit_not_with_method':
    'Um sinal é dinheiro na mão: não pode ser pago com cartão-oferta, vale ou a crédito',
  'errors.trade.deposit_paid_in_full': 'Um sinal é pago por inteiro quando é recebido',
  'errors.trade.deposit_already_voided': 'Este sinal já foi anulado',
  'errors.trade.legacy_deposit_not_voided':
    'Este sinal é de antes de os sinais serem recebidos na caixa. Cancele o trabalho para o devolver',
  'errors.trade.not_allowed':
    'Cobrar este trabalho na caixa não está ativado, ou não tem permissão para o fazer',
  'errors.trade.part_not_offered': 'Este trabalho não pode ser pago dessa forma',
  'errors.trade.unknown_work': 'Esse trabalho não pode ser cobrado na caixa',
  'errors.trade.take_at_till': 'O dinheiro de trabalhos ainda não entregues recebe-se na caixa',
  'errors.deliveries.delivery_d_status':
    '{d_status, select, delivered {Esta entrega já chegou, por isso não pode ser mudada.} failed {Esta entrega falhou, por isso não pode ser mudada.} other {Esta entrega foi cancelada, por isso não pode ser mudada.}}',
  'errors.deliveries.delivery_d_status_cannot_become_status':
    'Uma entrega {d_status, select, pending {à espera} out {a caminho} delivered {já entregue} failed {marcada como falhada} other {cancelada}} não pode ser marcada como {status, select, pending {à espera} out {a caminho} delivered {entregue} failed {falhada} other {cancelada}}.',
  'errors.deliveries.sale_already_going_out_delivery_no': 'Esta venda já vai sair como {delivery_no}.',
  'errors.deliveries.where_going_enter_address': 'Para onde vai? Escreva a morada.',
  'errors.deliveries.who_going': 'Para quem vai?',
  'errors.deliveries.who_taking_enter_rider': 'Quem a leva? Indique o estafeta.',
  'errors.deliveries.nothing_goes': 'Ainda não vai nada nesta entrega. Indique quanto.',
  'errors.deliveries.only_left': 'Só faltam entregar {quantity} de {name}.',
  'errors.layby.belongs_to_another_customer': 'A reserva {reference} é de outro cliente.',
  'errors.layby.method_is_automatic':
    'Esta forma representa dinheiro recebido antes. Não pode ser oferecida na caixa.',
  'errors.layby.choose_how_money_paid': 'Escolha como se paga.',
  'errors.layby.enter_what_being_paid': 'Escreva quanto se paga.',
  'errors.layby.lay_kept_somebody_choose_customer_first':
    'Uma reserva é guardada para alguém. Escolha primeiro o cliente.',
  'errors.layby.lay_paid_cash_card_transfer': 'Uma reserva paga-se em dinheiro, cartão ou transferência.',
  'errors.layby.lay_starts_deposit': 'Uma reserva começa com um sinal.',
  'errors.layby.pays_off_ring_lay_up_till': 'Isso paga tudo. Registe a reserva na caixa para a terminar.',
  'errors.layby.say_why_lay_being_called_off': 'Diga porque a reserva é cancelada.',
  'errors.layby.whole_price_sell_instead': 'Isso é o preço inteiro. Venda em vez de reservar.',
  'errors.sales.amount_too_large':
    'Esse valor é grande demais. Verifique as quantidades, os preços e os pagamentos.',
  'errors.sales.cannot_return_quantity_name_only':
    'Não se podem devolver {quantity} de {it_name}: só restam {remaining} por devolver.',
  'errors.sales.cart_empty': 'O carrinho está vazio.',
  'errors.sales.refund_above_rest': 'É mais do que resta reembolsar desta venda.',
  'errors.sales.coupon_been_used_many_times_may': 'Este cupão já foi usado tantas vezes quantas podia.',
  'errors.sales.coupon_not_valid_customer_today': 'Este cupão não é válido hoje para este cliente.',
  'errors.sales.coupon_once_per_customer_so_choose':
    'Este cupão é limitado por cliente, por isso escolha primeiro o cliente.',
  'errors.sales.credit_sales_require_registered_customer':
    'As vendas a crédito precisam de um cliente com nome.',
  'errors.sales.currency_not_currency_shop_takes': '{currency} não é uma moeda que a loja aceite.',
  'errors.settings.method_kind_fixed':
    'Já foi recebido dinheiro com este método, por isso o tipo mantém-se. Adicione um método novo e oculte este.',
  'errors.sales.enter_how_much_currency_handed_over': 'Escreva quanto {currency} foi entregue.',
  'errors.sales.enter_value_code':
    '{kind, select, voucher {Escreva o código do vale.} other {Escreva o código do cartão.}}',
  'errors.sales.line_name_err': '{line_name}: {err}',
  'errors.sales.line_name_fraction': '{line_name}: {fraction}',
  'errors.sales.loyalty_not_enabled': 'Os pontos de fidelização estão desativados.',
  'errors.sales.money_been_paid_against_lay_call':
    'Já se pagou dinheiro desta reserva. Cancele-a em vez disso.',
  'errors.sales.not_email_address': 'Isso não é um endereço de e-mail.',
  'errors.sales.not_enough_unexpired_stock_p_name':
    'Não há stock suficiente de {p_name} dentro da validade: {picked} disponíveis.',
  'errors.sales.not_phone_number_whatsapp_reach': 'O WhatsApp não consegue chegar a esse número de telefone.',
  'errors.sales.held_sale_gone':
    'Esta venda foi registada, alterada ou eliminada noutro lugar entretanto. Continuar cria uma nova venda.',
  'errors.sales.nothing_hold': 'Não há nada para suspender.',
  'errors.sales.only_cash_taken_another_currency': 'Noutra moeda só se aceita dinheiro.',
  'errors.sales.open_your_shift_before_making_sales': 'Abra o seu turno antes de fazer vendas.',
  'errors.sales.overpayment_only_allowed_cash_payments':
    'Só em dinheiro se pode receber mais do que o valor em dívida.',
  'errors.sales.p_name_not_available_sale': '{p_name} não está disponível para venda.',
  'errors.sales.please_select_customer_sale': 'Escolha um cliente para esta venda.',
  'errors.sales.reason_required_void_sale': 'Indique um motivo para anular a venda.',
  'errors.sales.sale_already_voided': 'Esta venda já foi anulada.',
  'errors.sales.sale_not_paid_card_so_cannot':
    'Esta venda não foi paga com esse cartão, por isso não pode ser reembolsada nele.',
  'errors.sales.sale_refunds_cannot_voided_use_return':
    'Uma venda com reembolsos não pode ser anulada. Use uma devolução.',
  'errors.sales.sale_would_exceed_customer_name_s':
    'Esta venda passaria do limite de crédito de {customer_name}. Ainda disponível: {free}.',
  'errors.sales.say_why_line_name_being_given': 'Diga porque {line_name} é oferecido.',
  'errors.sales.select_customer_redeem_points': 'Escolha um cliente para gastar pontos.',
  'errors.sales.select_least_one_item_return': 'Escolha pelo menos um artigo a devolver.',
  'errors.sales.selected_payment_method_not_available': 'A forma de pagamento escolhida não está disponível.',
  'errors.sales.below_list_price': 'É menos do que o preço habitual, por isso um supervisor tem de aprovar.',
  'errors.sales.user_not_allowed_approve_action': 'Essa pessoa não pode aprovar isto.',
  'errors.sales.value_not_set_up_yet_switch':
    '{channel, select, email {O e-mail ainda não está configurado.} sms {Os SMS ainda não estão configurados.} other {O WhatsApp ainda não está configurado.}} Ative em Definições › Notificações.',
  'errors.sales.void_work_cleared':
    'O trabalho cobrado por esta venda foi apagado e já nada pode guardar o seu sinal. Use uma devolução.',
  'errors.sales.voided_sales_cannot_refunded': 'Uma venda anulada não pode ser reembolsada.',
  'errors.sales.what_needs_supervisors_approval':
    '{action, select, voiding_a_sale {Anular uma venda precisa da aprovação de um supervisor.} voiding_a_deposit {Anular um sinal precisa da aprovação de um supervisor.} voiding_a_payment {Anular um pagamento precisa da aprovação de um supervisor.} refunds {Um reembolso precisa da aprovação de um supervisor.} other {{what}: é precisa a aprovação de um supervisor.}}',
  'errors.sales.cancelling_needs_approval': 'Cancelar isto precisa da aprovação de um gerente.',
  'errors.sales.what_requires_manager_authorization':
    '{action, select, applying_discounts {Dar descontos precisa da aprovação de um gerente.} changing_item_prices {Mudar preços de artigos precisa da aprovação de um gerente.} selling_on_credit {Vender a crédito precisa da aprovação de um gerente.} other {{what}: é precisa a aprovação de um gerente.}}',
  'errors.sale_line.quantity_not_positive': 'A quantidade tem de ser maior do que zero',
  'errors.sale_line.negative_price': 'O preço não pode ser negativo',
  'errors.sale_line.below_minimum_price': 'O preço está abaixo do mínimo permitido',
  'errors.sale_line.whole_units':
    'Isto vende-se em unidades inteiras, por isso {quantity} não é uma quantidade válida',
  'errors.sale_line.whole_units_of':
    'Isto vende-se em unidades inteiras ({unit}), por isso {quantity} não é uma quantidade válida',
  'errors.receipt.margin_too_wide': 'As margens em papel {paper} podem ter no máximo {max} mm de cada lado.',
  'errors.receipt.no_room':
    'Essas margens laterais deixam menos de {min} mm para imprimir em papel {paper}. Reduza-as.',
  'errors.assets.sign_in_image_too_small':
    'Essa imagem é pequena demais para um ecrã. Use uma com pelo menos {width} píxeis de largura.',
  'errors.assets.image_larger_than_2_mb_use': 'A imagem tem mais de 2 MB. Use uma mais pequena.',
  'errors.assets.choose_png_jpg_gif_webp_bmp': 'Escolha uma imagem PNG, JPG, GIF, WebP ou BMP.',
  'errors.assets.display_media_size': 'Esse ficheiro é grande demais. Pode ter no máximo {mb} MB.',
  'errors.assets.display_media_type': 'Esse tipo de ficheiro não pode aparecer no ecrã do cliente.',
  'errors.assets.file_could_no_longer_found': 'Esse ficheiro já não foi encontrado.',
  'errors.assets.not_file': 'Isso não é um ficheiro.',
  'errors.receipt.admin_only': 'Só quem pode configurar recibos pode mudar isto.',
  'errors.labels.barcode_needs_module_width':
    'O código de barras precisa de uma largura de barra maior do que zero.',
  'errors.labels.give_layout_name_you_will_recognise': 'Dê à disposição um nome que vá reconhecer.',
  'errors.labels.label_large_poster': 'Uma etiqueta desse tamanho é um cartaz. Use no máximo 300 mm.',
  'errors.labels.label_needs_width_height_millimetres':
    'Uma etiqueta precisa de largura e altura em milímetros.',
  'errors.labels.too_many': 'São {count, number} etiquetas. Imprima no máximo {most, number} de cada vez.',
  'errors.printing.choose_printer_still_exists': 'Essa impressora já não está configurada. Escolha outra.',
  'errors.printing.print_job_no_longer_log': 'Essa impressão já não está no registo.',
  'errors.printing.printer_name_already_listed_printout':
    '{printer_name} já está na lista para esta impressão.',
  'errors.printing.route_no_longer_exists': 'Esse destino de impressão já não existe.',
  'errors.print_problem.could_not_print': 'Não foi possível imprimir: {reason}',
  'errors.print_problem.printing_failed': 'A impressão falhou',
  'errors.print_problem.not_accepted': 'A impressora não aceitou o trabalho',
  'errors.print_problem.no_cups': 'Não é possível imprimir aqui: o CUPS não está instalado',
  'errors.print_problem.windows_refused': 'O Windows não aceitou o trabalho ({call})',
  'errors.print_problem.windows_no_list': 'O Windows não mostrou as suas impressoras',
  'errors.print_problem.windows_no_printer': 'O Windows não tem nenhuma impressora chamada {printer}',
  'errors.print_problem.paper_too_narrow': 'O papel da {printer} é demasiado estreito para esta impressão',
  'errors.print_problem.no_default_printer': 'Este computador não tem impressora predefinida',
  'errors.print_problem.too_long': 'A impressão é demasiado comprida para um rolo',
  'errors.print_problem.empty': 'A impressão saiu vazia',
  'errors.print_problem.no_labels': 'Não havia etiquetas para imprimir',
  'errors.print_problem.sent': 'Enviado para a impressora',
  'errors.print_problem.not_for_labels':
    '{printer} está configurada para imprimir {kind}. Para imprimir etiquetas nela, mude-a para impressora de etiquetas em Definições › Impressoras.',
  'errors.print_problem.not_for_sheets':
    '{printer} é uma impressora de recibos de rede, e esta impressão foi preparada para {paper}. Escolha uma impressora de folhas, ou imprima em rolo.',
  'errors.print_problem.label_rolls_only':
    '{printer} imprime rolos de etiquetas, e esta impressão foi preparada para {paper}. Escolha uma impressora de folhas.',
  'errors.print_problem.sheets_over_network':
    'Não é possível usar impressoras A4 diretamente pela rede. Instale esta no computador e escolha-a como “Instalada neste computador”.',
  'errors.print_problem.a_sheet': 'uma folha',
  'errors.print_problem.only_previews':
    '{printer} só mostra pré-visualizações, por isso não se lhe pode enviar nada.',
  'errors.print_problem.no_drawer': '{printer} não é uma impressora de recibos, por isso não tem gaveta.',
  'errors.print_problem.no_receipt_printer':
    'Não há nenhuma impressora de recibos para testar. Adicione uma primeiro.',
  'errors.print_problem.system_printer': 'Sistema: {printer}',
  'errors.print_problem.none_assigned': 'Sem impressora atribuída',
  'errors.print_problem.printer_gone': 'A impressora a que esta impressão se destinava já não existe.',
  'errors.print_problem.switched_off': '{printer} está desativada no seu perfil de impressora.',
  'errors.print_problem.printer_off': '{printer} está desativada no seu perfil de impressora',
  'errors.print_problem.no_route':
    'Não há nenhuma impressora atribuída para imprimir {job}. Escolha uma em Definições, Destinos de impressão.',
  'errors.print_problem.no_printer_for':
    '{jobs}: não há impressora atribuída. Nada será impresso até adicionar uma.',
  'errors.print_problem.all_switched_off':
    'Todas as impressoras atribuídas para imprimir {jobs} estão desativadas.',
  'errors.print_problem.no_address': '{printer} não tem endereço, por isso não é possível contactá-la.',
  'errors.print_problem.no_items': 'Nada nesta impressão pertence às categorias de {printer} ({categories}).',
  'errors.print_problem.reachable': '{printer} respondeu e está pronta.',
  'errors.print_problem.refused':
    '{printer} está na rede, mas recusou a ligação. Verifique o número da porta; a maioria das impressoras de recibos usa a 9100.',
  'errors.print_problem.timeout':
    '{printer} não respondeu a tempo. Confirme que a impressora está ligada e que nada entre ela e a caixa bloqueia a porta 9100.',
  'errors.print_problem.unconfirmed':
    '{printer} não confirmou a tempo que terminou. O papel pode ter saído mesmo assim: veja antes de voltar a imprimir.',
  'errors.print_problem.away':
    '{printer} está desligada ou sem ligação. Imprime isto sozinha quando voltar: veja antes de voltar a imprimir.',
  'errors.print_problem.out_of_paper':
    '{printer} não tem papel. Pode imprimir isto sozinha quando tiver um rolo novo: veja antes de voltar a imprimir.',
  'errors.print_problem.unreachable':
    'Nada responde em {printer}. Verifique o endereço, e se a impressora não passou a ter outro.',
  'errors.print_problem.unreachable_because':
    'Não foi possível contactar {printer} ({reason}). Verifique o endereço e se a impressora está na mesma rede.',
  'errors.print_problem.invalid_address':
    '“{printer}” não é um endereço de impressora. Use o endereço IP da impressora, por exemplo 192.168.1.50:9100.',
  'errors.print_problem.not_networked':
    'Esta impressora não é de rede, por isso não há endereço para testar.',
  'errors.print_problem.this_printer': 'esta impressora',
  'errors.print_problem.job.receipt': 'recibos',
  'errors.print_problem.jobs.receipt': 'recibos',
  'errors.print_problem.first_jobs.receipt': 'Recibos',
  'errors.print_problem.job.kitchen': 'talões de cozinha',
  'errors.print_problem.jobs.kitchen': 'talões de cozinha',
  'errors.print_problem.first_jobs.kitchen': 'Talões de cozinha',
  'errors.print_problem.job.laundry': 'talões de lavandaria',
  'errors.print_problem.jobs.laundry': 'talões de lavandaria',
  'errors.print_problem.first_jobs.laundry': 'Talões de lavandaria',
  'errors.print_problem.job.job_card': 'folhas de trabalho',
  'errors.print_problem.jobs.job_card': 'folhas de trabalho de reparação',
  'errors.print_problem.first_jobs.job_card': 'Folhas de trabalho de reparação',
  'errors.print_problem.job.label': 'etiquetas',
  'errors.print_problem.jobs.label': 'etiquetas',
  'errors.print_problem.first_jobs.label': 'Etiquetas',
  'errors.print_problem.job.report': 'relatórios',
  'errors.print_problem.jobs.report': 'relatórios',
  'errors.print_problem.first_jobs.report': 'Relatórios',
  'errors.stored.backup_not_read': 'Não foi possível ler o ficheiro',
  'errors.stored.backup_gone': 'Essa cópia de segurança já não existe',
  'errors.stored.backup_damaged': 'A cópia de segurança está danificada ({problem})',
  'errors.stored.backup_foreign':
    'Este ficheiro está danificado ou não é uma cópia de segurança do Zorvaline.',
  'errors.stored.backup_newer':
    'A cópia de segurança é de uma versão mais recente. Atualize primeiro o Zorvaline neste computador.',
  'errors.stored.backup_valid': 'Cópia de segurança válida · versão {version} do esquema · vendas: {sales}',
  'errors.stored.backup_doubtful': 'Estes registos podem faltar ou estar desatualizados: {records}',
  'errors.stored.offline': 'Não foi possível contactar o servidor. Verifique a ligação à internet.',
  'errors.stored.timeout': 'O servidor não respondeu a tempo',
  'errors.stored.server_returned': 'Resposta do servidor: {status_code}',
  'errors.stored.server_answered': 'O servidor respondeu {status_code}',
  'errors.stored.other_end_answered': 'O destino respondeu {status_code}',
  'errors.stored.signing_secret_unreadable':
    'O segredo de assinatura não pode ser lido neste computador. Remova o webhook e adicione-o de novo.',
  'errors.stored.server_not_reached': 'Não foi possível contactar o servidor.',
  'errors.stored.no_connection_to': 'Sem ligação a {server}: {problem}',
  'errors.stored.no_such_server': 'Não existe nenhum servidor com este nome.',
  'errors.stored.no_connections_taken': 'Não aceita ligações nesta porta.',
  'errors.stored.answered_in': 'Respondeu em {duration} ms.',
  'errors.stored.email_off':
    'O e-mail não está ligado. Configure o servidor de correio em Definições, Notificações.',
  'errors.stored.sms_off': 'O SMS não está ligado. Configure o gateway em Definições, Notificações.',
  'errors.stored.whatsapp_off':
    'O WhatsApp não está ligado. Configure o endereço em Definições, Notificações.',
  'errors.stored.push_needs_cloud':
    'As notificações push precisam de ligação ao serviço na nuvem da Zorvaline.',
  'errors.stored.mail_addresses_needed':
    'São precisos o endereço do servidor de correio e o endereço do remetente.',
  'errors.stored.no_secret': 'Ainda não foi guardada nenhuma palavra-passe nem token para este canal.',
  'errors.stored.secret_not_kept':
    'Este dispositivo não consegue guardar a palavra-passe em segurança, por isso não pode enviar notificações.',
  'errors.stored.secret_not_read':
    'A palavra-passe ou o token guardado não se consegue ler neste computador. Escreva-o de novo em Definições, Notificações.',
  'errors.stored.draft_deleted': '{name} foi eliminado depois de este rascunho ser escrito.',
  'errors.stored.draft_switched_off': '{name} foi desativado depois de este rascunho ser escrito.',
  'errors.stored.draft_over': 'O último dia desta promoção já passou.',
  'errors.stored.draft_repriced': 'O preço de {name} mudou depois de este rascunho ser escrito.',
  'errors.stored.draft_recoded': 'O código ou o nome de {name} mudou depois de este rascunho ser escrito.',
  'errors.stored.draft_ordered': '{name} foi encomendado depois de este rascunho ser escrito.',
  'errors.stored.draft_reminded': '{name} recebeu um lembrete depois de este rascunho ser escrito.',
  'errors.stored.draft_not_needed': 'Já não é preciso encomendar {name}.',
  'errors.stored.draft_moved':
    'O stock de {name} mudou depois de este rascunho ser escrito (antes {before}, agora {now}).',
  'errors.stored.draft_settled': 'O cliente já não deve nada.',
  'errors.stored.waiting_for_connection': 'À espera de ligação',
  'errors.stored.interrupted':
    'Interrompido durante o envio. Não se tenta de novo automaticamente, porque pode já ter sido entregue.',
  'errors.stored.sending_limit': 'O limite de envio foi atingido',
  'errors.stored.mail_not_encrypted':
    'O servidor de correio não oferece encriptação, por isso a palavra-passe não foi enviada. Experimente a porta 465 ou 587, ou pergunte ao seu fornecedor de e-mail.',
  'errors.stored.mail_refused': 'O servidor de correio recusou a mensagem: {problem}',
  'errors.stored.mail_hung_up': 'O servidor de correio desligou',
  'errors.stored.mail_timeout': 'O servidor de correio não respondeu a tempo',
  'errors.stored.not_a_mail_server': 'O servidor não responde como um servidor de correio.',
  'errors.stored.push_not_delivered': 'O serviço de notificações não a conseguiu entregar.',
  'errors.stored.push_device_gone': 'O serviço de notificações já não conhece este dispositivo.',
  'errors.stored.test_sent': 'Mensagem de teste enviada para {recipient}.',
  'errors.stored.test_not_sent':
    'Não foi possível enviar a mensagem de teste. Verifique as definições deste canal.',
  'errors.stored.online_copies_not_listed': 'Não foi possível listar as cópias online.',
  'errors.stored.online_copy_not_sent': 'Não foi possível enviar a cópia.',
  'errors.stored.sync_unreadable':
    'Não foi possível ler a resposta do servidor. Verifique o endereço do servidor.',
  'errors.stored.sync_rejected': 'Recusado pelo servidor',
  'errors.stored.sync_waits_for_record': 'À espera de um registo relacionado',
  'errors.stored.sync_conflict': 'Alteração em conflito no servidor',
  'errors.stored.code_no_number': 'Não há número de recibo para codificar',
  'errors.stored.code_nothing_typed': 'Escreva o que o código deve conter ou escolha o número do recibo',
  'errors.stored.code_too_much': 'É demasiado para um código QR que um telemóvel consiga ler',
  'errors.stored.code_cannot_carry': '{kind} não aceita “{character}”',
  'errors.stored.code_try_qr': '{problem}. Um código QR aceita.',
  'errors.stored.code_too_long':
    'É demasiado comprido para um código de barras em papel de {paper}. Encurte-o ou use um código QR.',
  'errors.stored.import_no_product': 'Nenhum produto corresponde a este código ou nome',
  'errors.stored.import_no_name': 'Sem código nem nome',
  'errors.stored.import_no_variant': 'Este produto tem variantes. Indique o código da que quer',
  'errors.stored.import_no_cost': 'Não foi possível ler o custo',
  'errors.stored.import_no_quantity': 'A quantidade tem de ser superior a zero',
  'errors.stored.not_saved_here': 'Esse ficheiro não foi guardado a partir daqui.',
  'errors.stored.saved_file_gone': 'Esse ficheiro já não está onde foi guardado.',
  'errors.stored.no_program': 'Nenhum programa deste computador abre isto.',
  'errors.stored.store_connected_over': 'Ligado por {tls}. Produtos no site: {products}.',
  'errors.stored.store_connected': 'Ligado. Produtos no site: {products}.',
  'errors.stored.store_other_currency':
    'Ligado, mas o site usa {currency} e a caixa usa {own}. As encomendas só podem ser importadas quando forem iguais.',
  'errors.stored.store_synced': 'Sincronização das alterações concluída',
  'errors.stored.store_synced_fully': 'Sincronização completa concluída',
  'errors.stored.store_order_imported': 'Encomenda n.º {number} importada como venda {receipt}',
  'errors.stored.store_product_updated': '“{name}” atualizado no site',
  'errors.stored.store_product_created': '“{name}” criado no site',
  'errors.stored.store_no_answer': 'O site não respondeu sobre isto',
  'errors.stored.store_slow': 'O site demorou demasiado a responder',
  'errors.stored.store_not_reached': 'Não foi possível contactar o site: {problem}',
  'errors.stored.store_order_unknown_goods':
    'Encomenda n.º {number}: “{name}” não está na caixa, por isso não se retirou stock',
  'errors.stored.store_order_serial':
    'Encomenda n.º {number}: “{name}” vende-se por número de série; escolha na página do produto a unidade enviada',
  'errors.stored.store_order_credit_used':
    'Encomenda n.º {number}: {credit} são pagos com o crédito na conta do cliente. Cobre só {rest}',
  'errors.stored.store_order_not_enough':
    'Encomenda n.º {number}: já não há “{name}” suficiente. Arranje mais ou avise o cliente',
  'errors.stored.store_order_no_variant':
    'Encomenda n.º {number}: “{name}” foi encomendado sem variante. Depois do envio, conte as variantes e ponha 0 na linha sem variante',
  'errors.stored.store_order_prescription':
    'Encomenda n.º {number}: “{name}” só se vende com receita; verifique a receita antes do envio',
  'errors.stored.store_order_half_returned':
    'Encomenda n.º {number} no site: {status}. Aqui só uma parte foi devolvida. Registe a devolução do resto na venda {receipt}.',
  'errors.stored.store_order_paid_here':
    'Encomenda n.º {number} no site: {status}. Mas foi recebido aqui dinheiro por ela. Registe a devolução na venda {receipt}.',
  'errors.stored.store_order_unpaid':
    'A encomenda n.º {number} foi paga, mas aqui ainda faltam {amount}. Registe esse pagamento na venda {receipt}, a não ser que já o tenha registado.',
  'errors.stored.store_order_rung_up':
    'A encomenda n.º {number} não foi importada: foi levantada e paga na loja antes de o site ser ligado. Se não estiver entre as suas vendas, registe-a na caixa.',
  'errors.stored.store_order_trashed':
    'A encomenda n.º {number} está no lixo do site, embora tenha sido paga ou enviada. Se foi anulada, registe a devolução na venda {receipt}.',
  'errors.stored.store_order_restored':
    'A encomenda n.º {number} mantém-se no site, mas a sua venda {receipt} foi anulada. Se os artigos forem enviados, venda-os de novo aqui.',
  'errors.stored.store_order_restored_returned':
    'A encomenda n.º {number} mantém-se no site, mas a sua venda {receipt} foi devolvida. Se os artigos forem enviados, venda-os de novo aqui.',
  'errors.stored.store_order_part_refunded':
    'Foram devolvidos {amount} da encomenda n.º {number} no site. Registe-o na venda {receipt}: os artigos que voltaram, ou só o dinheiro.',
  'errors.stored.store_order_paid_back': 'Devolvido no site',
  'errors.stored.store_order_goods_returned':
    'Foram devolvidos {amount} da encomenda n.º {number} no site por {names}. A devolução {return_no} repõe isso no stock; se não voltar, corrija o stock.',
  'errors.stored.store_order_goods_returned_free':
    'No site foi devolvido {names} da encomenda n.º {number}, sem reembolso. A devolução {return_no} repõe isso no stock; se não voltar, corrija o stock.',
  'errors.stored.store_order_counted':
    'Uma contagem tinha encontrado mais "{name}" do que o esperado. Se os artigos da encomenda n.º {number} estavam entre eles, estão agora duas vezes no stock: corrija-o.',
  'errors.stored.store_order_rest_kept':
    'A encomenda n.º {number} foi reembolsada no site, mas {amount}, por exemplo da entrega, não foram devolvidos aqui. Se o cliente também os recebeu, registe-o na venda {receipt}.',
  'errors.stored.store_order_sent_twice':
    'O site enviou o dinheiro de toda a encomenda n.º {number}, mas {amount} já tinham sido devolvidos aqui na venda {receipt}. O cliente recebeu-os duas vezes e deve-lhos.',
  'errors.stored.store_order_refund_recorded':
    'Foram devolvidos {amount} da encomenda n.º {number} no site, registados como devolução {return_no}',
  'errors.stored.store_order_edited':
    'A encomenda n.º {number} foi alterada no site e soma agora {total}. A sua venda {receipt} continua em {before}; registe aqui a diferença.',
  'errors.stored.store_order_exchanged':
    'A encomenda n.º {number} tem agora outros artigos no site. A sua venda {receipt} continua como estava; troque-os aqui também, ou o stock ficará errado.',
  'errors.stored.store_order_changed': 'A encomenda n.º {number} foi alterada no site',
  'errors.stored.store_order_booked_anew':
    'A encomenda n.º {number} foi alterada no site. A venda {receipt} tem-na como está agora, em vez de {before}, e o stock foi ajustado.',
  'errors.stored.store_order_rest_owed':
    'Ainda falta pagar {amount}. Registe lá o pagamento quando o receber.',
  'errors.stored.store_order_overpaid':
    'Foram pagos {amount} a mais do que custa agora. Quando o cliente os tiver de volta, registe-o lá como devolução de “To be paid back”.',
  'errors.stored.store_order_repack':
    'A lista de recolha {list} tem o que é para embalar agora. Verifique a encomenda antes de sair.',
  'errors.stored.store_order_undone': 'Encomenda n.º {number} no site: {status}',
  'errors.stored.store_order_voided':
    'Encomenda n.º {number} no site: {status}. A sua venda foi anulada e o stock reposto',
  'errors.stored.store_order_was_sent': 'Já tinha sido enviada. Se não voltar, corrija o stock.',
  'errors.stored.store_order_twice':
    'A encomenda n.º {number} foi registada em dois computadores; a sua segunda venda {receipt} foi anulada e o stock reposto',
  'errors.stored.store_order_twice_returned':
    'A encomenda n.º {number} foi registada em dois computadores e em ambos foram devolvidos artigos. Registe a devolução do resto na venda {receipt}.',
  'errors.stored.store_restored':
    'O site foi restaurado a partir de uma cópia de segurança. Os seus produtos recebem os preços e o stock que têm aqui',
  'errors.stored.store_record_unreadable':
    'O site não consegue ler um dos seus próprios registos ({list}, depois do ID {before}), por isso ficou de fora. Abra-o e guarde-o no site, ou pergunte ao alojamento do site',
  'errors.stored.store_category_refused':
    'O site recusou a categoria "{name}"; os seus produtos seguem sem ela',
  'errors.stored.store_product_missing':
    '“{name}” já não está no site; volta a ser oferecido na próxima sincronização completa',
  'errors.stored.store_product_deleted':
    '“{name}” foi eliminado no site e assim fica. Para voltar a vendê-lo lá, adicione-o no site',
  'errors.stored.store_product_simple':
    '“{name}” tem variantes aqui, mas é um produto simples no site; as variantes não foram enviadas',
  'errors.stored.store_variations_unlike':
    '“{name}” existe aqui em {here} e no site em {there}. Dê o mesmo nome nos dois lados ao que é igual e acrescente o que faltar aqui: até lá, o stock das variantes não é transmitido',
  'errors.stored.store_sizes_unclear':
    '“{name}” é vendido por tamanhos no site, e aqui vários produtos têm esse nome. Dê a cada um o nome do seu tamanho, como “{example}”: até lá, nenhum dos lados os recebe do outro e o stock não é transmitido',
  'errors.stored.store_variation_unclear':
    '“{name}”: a variante “{variant}” não foi enviada, porque o site o vende por {attributes}. Dê-lhe um nome como “{example}”',
  'errors.stored.store_product_counted_by_size':
    '“{name}” era contado aqui como um todo ({quantity}). As variantes começam com as quantidades do site; confirme-as.',
  'errors.stored.store_product_counted_whole':
    'O site conta “{name}” como um todo. O stock não é controlado aqui até ativar essa opção e contar cada variante.',
  'errors.stored.store_variation_deleted':
    'A variante “{variant}” de “{name}” foi eliminada no site e assim fica. Para voltar a vendê-la lá, adicione-a no site',
  'errors.stored.store_description_kept':
    'A descrição de “{name}” no site tem formatação ou imagens, por isso o texto escrito aqui não a substituiu. Altere-a no site',
  'errors.stored.store_product_taxed_apart':
    '“{name}” tem {here}% de imposto aqui e {there}% no site. Corrija o lado que está errado',
  'errors.stored.store_product_packs':
    '“{name}” é controlado aqui por peso ou volume e vendido em embalagens no site. As encomendas descontam aqui o conteúdo das embalagens; quantas há é contado no site.',
  'errors.stored.store_product_taken': '“{name}” criado a partir do site',
  'errors.stored.store_product_unpriced': '“{name}” criado a partir do site; não se vende até ter preço',
  'errors.stored.store_product_conflict':
    '“{name}” foi alterado dos dois lados ({fields}); aguarda uma decisão',
  'errors.stored.store_built_anew':
    'O site foi refeito desde a última ligação; os seus produtos são associados de novo',
  'errors.purchasing.warehouse_required': 'Escolha o armazém onde esta encomenda é entregue.',
  'errors.purchasing.unit_cost_cannot_negative': 'Um custo unitário não pode ser negativo.',
  'errors.purchasing.amount_too_large':
    'Isso dá mais do que se pode registar. Verifique as quantidades e os custos.',
  'errors.purchasing.only_draft_purchase_orders_edited': 'Só se pode mudar uma encomenda em rascunho.',
  'errors.purchasing.po_status_order_cannot_approved':
    '{po_status, select, missing {Esta encomenda foi apagada, por isso não pode ser aprovada.} approved {Esta encomenda já está aprovada.} ordered {Esta encomenda já foi feita ao fornecedor.} partially_received {Já chegou mercadoria desta encomenda.} received {Esta encomenda já foi recebida.} other {Esta encomenda foi cancelada, por isso não pode ser aprovada.}}',
  'errors.purchasing.cannot_change_status_from_po_status':
    'Esta encomenda está {po_status, select, draft {em rascunho} approved {aprovada} ordered {encomendada} partially_received {recebida em parte} received {recebida} other {cancelada}}, por isso não pode ser marcada como {status, select, draft {rascunho} approved {aprovada} ordered {encomendada} partially_received {recebida em parte} received {recebida} other {cancelada}}.',
  'errors.purchasing.use_goods_receiving_mark_items_received':
    'Use “Receber mercadoria” para registar o que chegou.',
  'errors.purchasing.order_from_different_supplier': 'Essa encomenda foi feita a outro fornecedor.',
  'errors.purchasing.enter_received_quantities': 'Escreva as quantidades que chegaram.',
  'errors.purchasing.purchase_order_po_status_cannot_receive':
    'Esta encomenda está {po_status, select, draft {ainda em rascunho} received {já totalmente recebida} other {cancelada}}, por isso não se pode receber mercadoria nela.',
  'errors.purchasing.received_on_future': 'A data de receção não pode ser no futuro.',
  'errors.purchasing.cannot_receive_quantity_name_only':
    'Não se podem receber {quantity} de {it_name}: só faltam {remaining}. Registe o resto numa nova encomenda.',
  'errors.purchasing.batch_number_required_name': 'Escreva o número do lote de {it_name}.',
  'errors.purchasing.expiry_date_required_name': 'Escreva a data de validade de {it_name}.',
  'errors.purchasing.say_why_goods_going_back': 'Diga porque a mercadoria é devolvida.',
  'errors.purchasing.enter_what_going_back': 'Escreva as quantidades a devolver.',
  'errors.purchasing.say_why_prices_change': 'Indique a nota de crédito ou a fatura, ou porque muda o preço.',
  'errors.purchasing.enter_right_price': 'Escreva o preço certo de pelo menos um artigo.',
  'errors.purchasing.product_name_not_po_number': '{product_name} não está em {po_number}.',
  'errors.purchasing.only_returnable_product_name_arrived_po':
    'Só se podem devolver {returnable} de {product_name} em {po_number}.',
  'errors.purchasing.choose_least_one_thing_order': 'Escolha pelo menos um artigo a encomendar.',
  'errors.purchasing.choose_supplier_p_name_never_been': 'Escolha um fornecedor para {p_name}.',
  'errors.suppliers.supplier_name_required': 'Um fornecedor precisa de um nome.',
  'errors.suppliers.supplier_still_owed_money_cannot_deleted':
    'Ainda se deve dinheiro a este fornecedor, por isso não pode ser apagado.',
  'errors.suppliers.refund_above_credit': '{name} só lhe deve {credit}.',
  'errors.suppliers.drawer_counted':
    'A gaveta que pagou já foi contada entretanto. Peça a um gerente ou a um contabilista que anule o pagamento.',
  'errors.suppliers.cancel_cheque_instead': 'Cancele antes o cheque, na página Cheques.',
  'errors.suppliers.withholding_percentage_below_100':
    'A taxa de retenção tem de ser de pelo menos 0% e inferior a 100%.',
  'errors.expenses.date_required': 'Escolha a data.',
  'errors.expenses.open_shift_pay_expense_from_cash':
    'Abra um turno para pagar uma despesa com dinheiro da gaveta.',
  'errors.finance.asset_already_been_disposed': 'Este bem já foi vendido ou abatido.',
  'errors.finance.asset_disposed_before_bought':
    'Um bem não pode ser vendido ou abatido antes do dia em que foi comprado.',
  'errors.finance.asset_cost_something': 'Escreva quanto custou o bem.',
  'errors.finance.choose_month': 'Escolha o mês.',
  'errors.finance.enter_how_much_went_bank': 'Escreva quanto foi para o banco.',
  'errors.finance.money_go_from_one_account_another': 'O dinheiro tem de passar de uma conta para outra.',
  'errors.finance.name_asset': 'Dê um nome ao bem.',
  'errors.finance.say_how_many_months_will_last': 'Diga quantos meses vai durar.',
  'errors.finance.some_those_lines_not_account': 'Algumas dessas linhas não são desta conta.',
  'errors.finance.some_those_lines_were_reconciled_already': 'Algumas dessas linhas já foram reconciliadas.',
  'errors.finance.ticked_lines_come_cleared_which':
    'As linhas assinaladas somam {cleared}, com uma diferença de {difference} para o extrato.',
  'errors.finance.what_worth_end_less_than_cost': 'O valor no fim tem de ser menor do que o custo.',
  'errors.requisitions.only_submitted_requisition_decided':
    'Só se pode decidir um pedido de despesa que foi enviado.',
  'errors.requisitions.requisition_approved_somebody_other_than':
    'Um pedido de despesa é aprovado por outra pessoa, não por quem o fez.',
  'errors.expenses.amount_too_large': 'Esse valor é grande demais. Verifique as quantidades e os preços.',
  'errors.expenses.c_name_been_used_so_archive':
    '{c_name} já foi usada, por isso pode ser arquivada mas não apagada.',
  'errors.expenses.lines_add_up_linetotal_which_not':
    'As linhas somam {lineTotal}, e não o valor de {amount}.',
  'errors.expenses.there_already_category_called_input_name': 'Já existe uma categoria chamada {input_name}.',
  'errors.finance.budget_cannot_negative': 'Um orçamento não pode ser negativo.',
  'errors.finance.budget_month_like_2026_09': 'Um orçamento é para um mês, como 2026-09.',
  'errors.requisitions.before_status_requisition_cannot':
    'Este pedido de despesa está {before_status, select, draft {em rascunho} submitted {à espera de aprovação} approved {aprovado} spent {gasto} rejected {recusado} other {retirado}}, por isso não pode ser {to, select, submitted {enviado para aprovação} other {retirado}}.',
  'errors.requisitions.before_status_requisition_cannot_spent':
    'Este pedido de despesa está {before_status, select, draft {em rascunho} submitted {à espera de aprovação} approved {aprovado} spent {gasto} rejected {recusado} other {retirado}}, por isso não pode ser gasto.',
  'errors.requisitions.before_status_requisition_no_longer':
    'Este pedido de despesa está {before_status, select, draft {em rascunho} submitted {à espera de aprovação} approved {aprovado} spent {gasto} rejected {recusado} other {retirado}}, por isso já não pode ser mudado.',
  'errors.requisitions.each_line_needs_quantity_greater_than':
    'Cada linha precisa de uma quantidade maior do que zero.',
  'errors.requisitions.line_cannot_negative_amount': 'Uma linha não pode ter um valor negativo.',
  'errors.requisitions.only_approved_requisition_spent_against':
    'Só se pode gastar por conta de um pedido aprovado.',
  'errors.requisitions.only_person_who_raised_requisition': 'Só quem fez o pedido de despesa o pode retirar.',
  'errors.requisitions.only_person_who_raised_requisition_change':
    'Só quem fez o pedido de despesa o pode mudar.',
  'errors.requisitions.only_person_who_raised_requisition_send':
    'Só quem fez o pedido de despesa o pode enviar.',
  'errors.requisitions.requisition_more_than_nothing':
    'O total de um pedido de despesa tem de ser maior do que zero.',
  'errors.requisitions.requisition_needs_least_one_thing_being':
    'Adicione pelo menos um artigo ao pedido de despesa.',
  'errors.requisitions.say_what_money': 'Diga para que é o dinheiro.',
  'errors.cheques.amount_required': 'Escreva o valor do cheque.',
  'errors.cheques.approver_not_allowed': 'Essa pessoa não pode aprovar a anulação de um cheque.',
  'errors.cheques.bad_account': 'A conta {code} não pode ser usada aqui. Escolha outra.',
  'errors.cheques.bad_direction': 'Um cheque ou é recebido ou é emitido.',
  'errors.cheques.bank_missing': 'Essa conta bancária não foi encontrada.',
  'errors.cheques.bank_name_required': 'Dê um nome à conta bancária.',
  'errors.cheques.bank_required': 'Escolha a conta bancária do cheque.',
  'errors.cheques.cannot_bounce': 'Só um cheque por cobrar pode ser devolvido.',
  'errors.cheques.cannot_clear': 'Só um cheque pendente pode ser marcado como cobrado.',
  'errors.cheques.cannot_deposit': 'Só um cheque recebido e ainda pendente pode ser depositado.',
  'errors.cheques.cannot_void': 'Só um cheque pendente ou depositado pode ser anulado.',
  'errors.cheques.customer_required': 'Escolha o cliente cuja conta este cheque paga.',
  'errors.cheques.deposit_first': 'Só um cheque depositado pode ser marcado como cobrado.',
  'errors.cheques.due_before_date': 'O vencimento não pode ser antes da data do cheque.',
  'errors.cheques.missing': 'Esse cheque não foi encontrado.',
  'errors.cheques.more_than_owed': 'Isso é mais do que {name} deve.',
  'errors.cheques.needs_approval': 'Anular um cheque precisa da aprovação de um gerente.',
  'errors.cheques.not_due': 'Este cheque não pode ser depositado antes de {date}.',
  'errors.cheques.number_required': 'Escreva o número do cheque.',
  'errors.cheques.number_used': 'O cheque {number} já foi passado nesta conta bancária.',
  'errors.cheques.party_required': 'Diga de quem ou para quem é o cheque.',
  'errors.cheques.reason_required': 'Indique um motivo.',
  'errors.cheques.supplier_required': 'Escolha o fornecedor que este cheque paga.',
  'errors.cloud_backup.no_copy_opened':
    'Nenhuma das cópias abriu com isso. Foram fechadas em: {devices}. Cada dispositivo mostra a sua chave de recuperação em Definições › Cópia de segurança.',
  'errors.join.inactive_person':
    'Essa pessoa está desativada em {business}. Fale com um proprietário ou administrador.',
  'errors.join.not_allowed':
    'Só um proprietário ou administrador de {business} pode adicionar um computador. Peça a um deles que entre aqui.',
  'errors.join.sent_body': '{device} juntou-se ao negócio, com a entrada de {person}.',
  'errors.join.sent_title': 'Registos enviados para um novo computador',
  'errors.sync.entry_missing': 'Essa alteração já não está à espera de envio.',
  'errors.sync.request_unavailable':
    'Este dispositivo não está ligado à Zorvaline, por isso não pode pedir às caixas que sincronizem.',
  'errors.web.already_set_up': 'Este negócio já está configurado aqui.',
  'errors.web.backup_key_needed': 'Escreva a frase secreta das cópias ou a chave de recuperação.',
  'errors.cloud_backup.none_online': 'Ainda não há cópias online deste negócio.',
  'errors.join.unknown_person':
    'Esta caixa ainda não conhece essa pessoa. Abra Definições › Sincronização na caixa onde ela foi adicionada, escolha Sincronizar agora e tente de novo.',
  'errors.cloud_backup.recovery_key_rules': 'Uma chave de recuperação tem 8 a 10 letras ou algarismos.',
  'errors.web.unexpected': 'Não foi possível chegar ao negócio. Tente de novo.',
  'errors.api_keys.needs_cloud':
    'As chaves de API estão na nuvem. Ligue primeiro esta caixa à Internet e entre na Zorvaline.',
  'errors.api_keys.refused': 'O servidor recusou o pedido: {reason}',
  'errors.cloud_backup.copy_did_not_arrive_whole_try': 'A cópia não chegou inteira. Tente de novo.',
  'errors.cloud_backup.copy_locked_another_computer_enter':
    'Esta cópia foi fechada noutro computador. Escreva a chave de recuperação desse computador.',
  'errors.cloud_backup.copy_locked_business_passphrase_enter':
    'Esta cópia está fechada com a frase secreta do negócio. Escreva-a para continuar.',
  'errors.cloud_backup.file_not_zorvaline_cloud_backup':
    'Este ficheiro não é uma cópia de segurança online do Zorvaline.',
  'errors.cloud_backup.there_nowhere_online_keep_backups':
    'Ainda não há onde guardar cópias online. Entre primeiro na Zorvaline.',
  'errors.join.bad_key': 'Essa ligação entre as caixas já não é válida. Junte-se de novo.',
  'errors.notices.acknowledge_first': 'Escolha “Compreendi” para fechar este aviso.',
  'errors.platform.only_owner_open_copy_passphrase_recovery':
    'Só o proprietário pode abrir uma cópia com a frase secreta ou a chave de recuperação.',
  'errors.platform.use_https_address_http_only_server':
    'Use um endereço https. http simples só serve para um servidor neste computador.',
  'errors.lan.already_saved':
    'A caixa principal já tinha guardado isto antes de a ligação cair. Verifique antes de repetir.',
  'errors.lan.cannot_listen': 'Não foi possível abrir esta caixa às outras: {reason}',
  'errors.lan.clocks_differ':
    'Os relógios das duas caixas diferem demais ({name}). Acerte a data, a hora e o fuso horário nas duas.',
  'errors.lan.is_server': 'Esta caixa é a principal de outras. Desvincule-as primeiro.',
  'errors.lan.last_was_saved':
    'Um registo anterior deste tipo feito nesta caixa foi guardado mesmo antes de a ligação cair. Verifique-o e guarde de novo se este for outro.',
  'errors.lan.not_a_till': 'Não há nenhuma caixa Zorvaline nesse endereço.',
  'errors.lan.not_server': 'Esta caixa não é uma caixa principal.',
  'errors.lan.pairing_closed':
    'A caixa principal não está à espera de uma caixa nova. Escolha primeiro “Adicionar uma caixa” nela.',
  'errors.lan.port_in_use': 'A porta {port} está a ser usada por outro programa neste computador.',
  'errors.lan.printer_till_offline': '{name}, que tem a impressora, está sem ligação.',
  'errors.lan.refused': 'A caixa principal recusou o pedido.',
  'errors.lan.till_offline': '{name} está sem ligação.',
  'errors.lan.too_large': 'Isto é grande demais para enviar à caixa principal. Adicione-o lá.',
  'errors.lan.too_large_here':
    'Isto é grande demais para trazer a uma caixa ligada. Faça-o na caixa principal.',
  'errors.lan.too_many_attempts':
    'Demasiados códigos errados. Tente de novo dentro de {minutes, plural, one {# minuto} other {# minutos}}.',
  'errors.lan.unanswered':
    '{name} não respondeu. Repita isto aqui quando estiver de novo acessível: só é guardado uma vez.',
  'errors.lan.unlinked': '{name} já não conhece esta caixa. Ligue-a de novo.',
  'errors.lan.unreachable': '{name} está sem ligação. Verifique se está a funcionar e na mesma rede.',
  'errors.lan.unreachable_address': 'Nenhuma caixa responde em {address}.',
  'errors.lan.unreadable': 'Não foi possível ler a resposta da caixa principal.',
  'errors.lan.unsynced':
    '{count, plural, one {# alteração nesta caixa ainda não foi sincronizada. Sincronize primeiro, ou ela fica para trás.} other {# alterações nesta caixa ainda não foram sincronizadas. Sincronize primeiro, ou elas ficam para trás.}}',
  'errors.lan.version_mismatch':
    'As caixas têm versões diferentes: {mine} aqui, {main} na principal. Atualize as duas.',
  'errors.lan.wrong_code': 'Esse código não está certo. Tentativas restantes: {left}.',
  'errors.lan.wrong_code_closed':
    'Esse código não está certo, e não restam tentativas. Crie um código novo na caixa principal.',
  'errors.lan.wrong_hub': 'Nesse endereço responde uma caixa diferente daquela a que esta está ligada.',
  'errors.insights.report_not_available_you': 'Esse relatório não está disponível para si.',
  'errors.modules.kitchen_ticket_no_longer_exists': 'Esse talão de cozinha já não existe.',
  'errors.modules.set_address_your_ordering_page_under':
    'Defina primeiro o endereço da sua página de pedidos em Definições › Pedidos à mesa.',
  'errors.qr_orders.order_already_been_row_status':
    'Este pedido já foi {row_status, select, accepted {aceite} other {recusado}}.',
  'errors.qr_orders.choose_variant': '{name} tem várias variantes. Indique qual o cliente recebe.',
  'errors.qr_orders.how_much': '{name} vende-se a peso ou à medida. Indique quanto o cliente recebe.',
  'errors.qr_orders.whose_guests':
    'Os clientes de {table} passaram para outra conta. Diga se foram eles que pediram ou novos clientes.',
  'errors.qr_orders.guests_paid':
    'Clientes de {table} pagaram depois de este pedido chegar. Diga se é deles ou de quem está lá agora.',
  'errors.qr_orders.say_why_being_turned_away': 'Diga porque é recusado.',
  'errors.restaurant.bills_would_not_add_up_order':
    'As contas não somariam o pedido, por isso nada foi dividido.',
  'errors.restaurant.cancelling_item_already_sent_kitchen':
    'Cancelar um artigo já preparado ou enviado para a cozinha exige um supervisor.',
  'errors.restaurant.choose_orders_merge': 'Escolha os pedidos a juntar.',
  'errors.restaurant.choose_two_different_orders': 'Escolha dois pedidos diferentes.',
  'errors.restaurant.close_open_order_before_removing_table':
    'Feche o pedido em aberto antes de remover a mesa.',
  'errors.restaurant.gone_kitchen_cancel_order_again_new':
    'Já foi para a cozinha. Cancele-o e peça-o de novo.',
  'errors.restaurant.menu_item_not_available': '“{name}” já não está disponível.',
  'errors.restaurant.no_items_add': 'Não há artigos para adicionar.',
  'errors.restaurant.not_allowed_merge': 'Não tem permissão para juntar pedidos.',
  'errors.restaurant.not_allowed_move': 'Não tem permissão para passar pedidos para outra mesa.',
  'errors.restaurant.not_allowed_split': 'Não tem permissão para dividir pedidos.',
  'errors.restaurant.not_your_station': 'Esse não é o seu posto.',
  'errors.restaurant.order_already_closed': 'Este pedido já está fechado.',
  'errors.restaurant.order_already_table': 'O pedido já está nessa mesa.',
  'errors.restaurant.order_closed': 'Este pedido está fechado.',
  'errors.restaurant.order_no_already_been_merged_into': 'O pedido {order_no} já foi juntado a outro.',
  'errors.restaurant.order_no_already_been_paid': 'O pedido {order_no} já foi pago.',
  'errors.restaurant.order_no_cancelled': 'O pedido {order_no} foi cancelado.',
  'errors.restaurant.order_no_items': 'Este pedido não tem artigos.',
  'errors.restaurant.quantity_must_positive': 'A quantidade tem de ser maior do que zero.',
  'errors.restaurant.queue_is_fifo': 'Este posto aceita os talões por ordem. Comece pelo mais antigo.',
  'errors.restaurant.reduce_quantity_cancelling_item_after':
    'Já foi para a cozinha. Para reduzir, cancele o artigo e adicione-o de novo.',
  'errors.restaurant.section_name_required': 'Uma secção precisa de um nome.',
  'errors.restaurant.table_name_required': 'Uma mesa precisa de um nome.',
  'errors.restaurant.table_service_off_merge':
    'O serviço de mesa está desativado, por isso não se podem juntar pedidos.',
  'errors.restaurant.table_service_off_move':
    'O serviço de mesa está desativado, por isso não se podem mudar pedidos de mesa.',
  'errors.restaurant.table_service_off_split':
    'O serviço de mesa está desativado, por isso não se podem dividir pedidos.',
  'errors.restaurant.target_name_already_order_merge_into': '{target_name} já tem um pedido. Junte-lhe este.',
  'errors.restaurant.there_no_new_items_send': 'Não há artigos novos para enviar.',
  'errors.stations.last_one': 'Este é o último posto ativo, por isso fica ativado.',
  'errors.stations.missing': 'Esse posto não foi encontrado.',
  'errors.stations.name_required': 'Um posto precisa de um nome.',
  'errors.waiters.already_picked_up': 'Isto já foi levantado.',
  'errors.waiters.bad_code': 'O código de um empregado tem 1 a 12 letras, algarismos ou hífenes.',
  'errors.waiters.bad_status': 'Escolha um dos estados.',
  'errors.waiters.cannot_nudge': 'Não tem permissão para chamar um empregado.',
  'errors.waiters.claim_off': 'Aqui os empregados não ficam com mesas por si.',
  'errors.waiters.code_taken': 'Outro empregado tem esse código.',
  'errors.waiters.not_a_waiter': 'Não está registado como empregado de mesa.',
  'errors.waiters.not_employed': 'Este empregado não está a trabalhar aqui neste momento.',
  'errors.waiters.not_found': 'Esse empregado não foi encontrado.',
  'errors.waiters.not_your_table': 'Essa não é a sua mesa.',
  'errors.waiters.nudge_not_ready': 'Isto ainda não está pronto.',
  'errors.waiters.nudge_off': 'As chamadas a empregados estão desativadas.',
  'errors.waiters.nudge_too_soon':
    'O empregado foi chamado há instantes. Tente de novo dentro de {seconds, plural, one {# segundo} other {# segundos}}.',
  'errors.waiters.person_missing': 'Essa pessoa não foi encontrada.',
  'errors.waiters.person_required': 'Escolha a pessoa, ou indique uma nova.',
  'errors.waiters.pin_required': 'Um empregado novo precisa de um PIN ou de uma palavra-passe.',
  'errors.waiters.same_waiter': 'Escolha outro empregado.',
  'errors.waiters.section_missing': 'Essa secção não foi encontrada.',
  'errors.waiters.shift_ends_before': 'Um horário tem de terminar depois de começar.',
  'errors.waiters.shift_missing': 'Esse horário não foi encontrado.',
  'errors.waiters.shift_overlaps': 'Este horário coincide com outro do mesmo empregado.',
  'errors.waiters.shift_times': 'Escolha quando começa e termina o horário.',
  'errors.waiters.shift_too_long': 'Um horário pode durar no máximo 24 horas.',
  'errors.waiters.table_taken': 'Outro empregado tem essa mesa.',
  'errors.pharmacy.order_already_paid': 'A receita {ref} já foi paga.',
  'errors.pharmacy.order_cancelled': 'A receita {ref} foi cancelada.',
  'errors.pharmacy.restricted_needs_prescription':
    '{name} é restrito: registe-o como receita no balcão da farmácia e cobre-o depois aqui.',
  'errors.gym.pending_exists':
    '{ref} já está à espera de ser cobrada na caixa. Cobre-a, ou cancele-a primeiro',
  'errors.gym.membership_already_paid': '{ref} já foi paga',
  'errors.gym.membership_cancelled': '{ref} foi cancelada',
  'errors.gym.renew_first':
    '{ref} não está à espera de pagamento. Renove-a primeiro na página Membros e cobre depois a renovação',
  'errors.appointments.not_chargeable': '{ref} não se realizou, por isso não há nada a cobrar',
  'errors.laundry.service_needs_step': 'Escolha pelo menos um passo deste serviço.',
  'errors.laundry.pickup_address_required': 'Indique a morada onde recolher a roupa.',
  'errors.laundry.delivery_address_required': 'Indique a morada onde entregar a roupa.',
  'errors.laundry.items_locked': 'O trabalho nestas peças já começou, por isso já não podem ser mudadas.',
  'errors.laundry.total_below_deposit':
    'O novo total é menor do que o sinal já pago. Cancele antes o talão e reembolse.',
  'errors.laundry.only_one_step_back': 'Um talão só pode recuar um passo de cada vez.',
  'errors.laundry.rider_required': 'Diga quem o leva para entrega.',
  'errors.laundry.refund_needs_shift': 'Abra um turno para devolver o sinal em dinheiro.',
  'errors.laundry.not_collected_yet': 'A roupa ainda não foi recolhida no cliente.',
  'errors.appointments.not_a_service': 'Esse serviço não pode ser marcado',
  'errors.appointments.bad_price': 'Um preço não pode ser negativo',
  'errors.appointments.already_charged': 'Esta marcação já foi cobrada',
  'errors.appointments.charged_void_sale_first':
    'Esta marcação já foi cobrada. Anule ou reembolse primeiro a venda',
  'errors.gym.nothing_to_renew': 'Não há inscrição para renovar. Escolha antes um plano',
  'errors.pharmacy.order_not_found': 'Essa receita não foi encontrada.',
  'errors.appointments.appointment_lasts_between_five_minutes':
    'Uma marcação dura entre cinco minutos e doze horas.',
  'errors.appointments.booking_cancelled': 'Esta marcação foi cancelada.',
  'errors.appointments.booking_status_cannot_become_status':
    'Uma marcação {a_status, select, booked {por realizar} arrived {com o cliente já presente} done {concluída} no_show {com falta do cliente} other {cancelada}} não pode passar a {status, select, booked {marcada} arrived {chegou} done {concluída} no_show {falta} other {cancelada}}.',
  'errors.appointments.choose_when_starts': 'Escolha quando começa.',
  'errors.appointments.only_booking_not_started_moved':
    'Só se pode mudar uma marcação que ainda não começou.',
  'errors.appointments.time_taken_customer_name_booked':
    'Essa hora está ocupada: {customer_name} tem marcação ({appointment_no}).',
  'errors.appointments.what_appointment': 'Diga para que é a marcação.',
  'errors.appointments.who_appointment': 'Diga para quem é a marcação.',
  'errors.gym.bad_duration': 'Um plano dura de 1 a 3660 dias.',
  'errors.gym.bad_price': 'Um preço não pode ser negativo.',
  'errors.gym.bad_status': 'Escolha inscrito, presente, faltou ou cancelado.',
  'errors.gym.bad_time': 'Escolha quando começa a aula.',
  'errors.gym.booking_missing': 'Essa inscrição na aula não foi encontrada.',
  'errors.gym.cannot_freeze': 'Só uma inscrição em curso pode ser posta em pausa.',
  'errors.gym.capacity_below_booked':
    '{booked, plural, one {# pessoa já se inscreveu, por isso a aula não pode ter menos lugares.} other {# pessoas já se inscreveram, por isso a aula não pode ter menos lugares.}}',
  'errors.gym.class_cancelled': 'Esta aula foi cancelada.',
  'errors.gym.class_full': 'Esta aula está cheia.',
  'errors.gym.class_missing': 'Essa aula não foi encontrada.',
  'errors.gym.class_name_required': 'Dê um nome à aula.',
  'errors.gym.membership_missing': 'Essa inscrição não foi encontrada.',
  'errors.gym.no_membership_on_day': 'Esta pessoa não tem inscrição válida no dia da aula.',
  'errors.gym.not_frozen': 'Esta inscrição não está em pausa.',
  'errors.gym.plan_missing': 'Esse plano não foi encontrado.',
  'errors.gym.plan_name_required': 'Dê um nome ao plano.',
  'errors.gym.plan_retired': 'Este plano já não se vende.',
  'errors.gym.reason_required': 'Indique um motivo.',
  'errors.laundry.add_least_one_garment': 'Adicione pelo menos uma peça.',
  'errors.laundry.collected_tickets_cannot_change_status': 'Um talão levantado não pode mudar de estado.',
  'errors.laundry.garment_name_required': 'Uma peça de roupa precisa de um nome.',
  'errors.laundry.laundry_tickets_need_named_customer_so':
    'Um talão de lavandaria precisa de um cliente com nome, para se poder devolver a roupa.',
  'errors.laundry.price_cannot_negative': 'Um preço não pode ser negativo.',
  'errors.laundry.service_name_required': 'Um serviço precisa de um nome.',
  'errors.laundry.step_not_on_route': 'Este talão não passa por esse passo.',
  'errors.laundry.ticket_already_collected': 'Este talão já foi levantado.',
  'errors.laundry.ticket_cancelled': 'Este talão foi cancelado.',
  'errors.laundry.ticket_closed': 'Este talão está fechado.',
  'errors.laundry.use_collect_action_complete_payment':
    'Faça o levantamento na caixa, onde se conclui o pagamento.',
  'errors.pharmacy.add_least_one_item_dispense': 'Adicione pelo menos um artigo a dispensar.',
  'errors.pharmacy.not_enough_unexpired_stock_short_name':
    'Não há stock suficiente de {short_name} dentro da validade: faltam {shortfall}.',
  'errors.pharmacy.prescriber_prescription_number_required':
    'O médico e o número da receita são obrigatórios para {restricted}.',
  'errors.repair.collected_jobs_cannot_change_status': 'Um trabalho levantado não pode mudar de estado.',
  'errors.repair.customer_complaint_required': 'Diga de que se queixa o cliente.',
  'errors.repair.device_item_type_required': 'Diga o que é o artigo.',
  'errors.repair.job_already_collected': 'Este trabalho já foi levantado.',
  'errors.repair.job_cancelled': 'Este trabalho foi cancelado.',
  'errors.repair.job_closed': 'Este trabalho está fechado.',
  'errors.repair.nothing_bill_job': 'Não há nada a cobrar neste trabalho.',
  'errors.repair.part_name_required': 'Uma peça precisa de um nome.',
  'errors.repair.repair_jobs_need_named_customer': 'Uma reparação precisa de um cliente com nome.',
  'errors.crm.activity_missing': 'Essa atividade não foi encontrada.',
  'errors.crm.bad_kind': 'Escolha o tipo de atividade.',
  'errors.crm.bad_stage': 'Escolha uma das etapas.',
  'errors.crm.campaign_already_sent': 'Esta campanha já foi enviada.',
  'errors.crm.campaign_body_required': 'Escreva a mensagem da campanha.',
  'errors.crm.campaign_missing': 'Essa campanha não foi encontrada.',
  'errors.crm.campaign_name_required': 'Dê um nome à campanha.',
  'errors.crm.customer_required': 'Escolha o cliente, ou dê um nome a um novo.',
  'errors.crm.lead_missing': 'Esse contacto não foi encontrado.',
  'errors.crm.lead_not_theirs': 'Esse contacto é de outro cliente.',
  'errors.crm.lost_reason_required': 'Diga porque se perdeu.',
  'errors.crm.segment_missing': 'Esse segmento não foi encontrado.',
  'errors.crm.segment_name_required': 'Dê um nome ao segmento.',
  'errors.crm.summary_required': 'Diga em poucas palavras o que aconteceu.',
  'errors.crm.title_required': 'Dê um título ao contacto.',
  'errors.projects.bad_link': 'Esse tipo de registo não pode ser ligado a um projeto.',
  'errors.projects.bad_minutes': 'Escreva um tempo entre um minuto e um dia.',
  'errors.projects.bad_status': 'Escolha um dos estados de um projeto.',
  'errors.projects.bad_task_status': 'Escolha um dos estados de uma tarefa.',
  'errors.projects.due_before_start': 'O prazo de um projeto não pode ser antes do início.',
  'errors.projects.link_missing': 'O registo a ligar não foi encontrado.',
  'errors.projects.milestone_missing': 'Esse marco não foi encontrado.',
  'errors.projects.milestone_name_required': 'Dê um nome ao marco.',
  'errors.projects.missing': 'Esse projeto não foi encontrado.',
  'errors.projects.name_required': 'Dê um nome ao projeto.',
  'errors.projects.not_your_hours': 'Só pode registar as suas próprias horas.',
  'errors.projects.task_missing': 'Essa tarefa não foi encontrada.',
  'errors.projects.task_title_required': 'Dê um título à tarefa.',
  'errors.projects.time_missing': 'Esse registo de tempo não foi encontrado.',
  'errors.atelier.already_stage': 'Todas as peças já estão nessa etapa.',
  'errors.atelier.amount_too_large': 'A encomenda dá um valor grande demais. Verifique os preços.',
  'errors.atelier.bespoke_order_needs_named_client_measure':
    'Uma encomenda por medida precisa de um cliente com nome para medir.',
  'errors.atelier.choose_when_fitting': 'Escolha quando é a prova.',
  'errors.atelier.choose_when_order_due': 'Escolha o prazo da encomenda.',
  'errors.atelier.client_already_group': 'Esse cliente já tem uma encomenda neste grupo.',
  'errors.atelier.describe_fabric_client_brought_garment':
    'Descreva o tecido que o cliente trouxe para: {garment_type}.',
  'errors.atelier.each_garment_line_needs_least_one': 'Cada linha precisa de pelo menos uma peça.',
  'errors.atelier.enter_amount': 'Escreva um valor.',
  'errors.atelier.enter_how_much': 'Escreva quanto.',
  'errors.atelier.every_garment_ready_before_order_handed':
    'Todas as peças têm de estar prontas antes de entregar a encomenda.',
  'errors.atelier.fitting_already_been_recorded': 'Esta prova já foi registada.',
  'errors.atelier.garment_delivered_handing_over_where':
    'Uma peça é entregue com a encomenda, onde se recebe o resto.',
  'errors.atelier.group_closed': 'Este grupo está fechado.',
  'errors.atelier.how_much_fabric_does_garment_take': 'Diga quanto tecido leva a peça.',
  'errors.atelier.fabric_is_settled': 'Esta peça já tem o seu tecido.',
  'errors.atelier.more_than_balance_due_still_owed': 'Isso é mais do que os {balance_due} ainda em dívida.',
  'errors.atelier.name_group': 'Dê um nome ao grupo.',
  'errors.atelier.not_phone_number_message_reach':
    'Uma mensagem não consegue chegar a esse número de telefone.',
  'errors.atelier.nothing_matches_scan_code': 'Nada corresponde a “{scan_code}”.',
  'errors.atelier.only_issued_p_name_went_order': 'Só foram {issued} de {p_name} para esta encomenda.',
  'errors.atelier.open_your_shift_before_paying_money': 'Abra o seu turno antes de devolver dinheiro.',
  'errors.atelier.open_your_shift_before_taking_money': 'Abra o seu turno antes de receber dinheiro.',
  'errors.atelier.order_no_been_delivered': 'A encomenda {order_no} já foi entregue.',
  'errors.atelier.printed_twice':
    'Duas encomendas foram impressas com {scan_code} enquanto os computadores estavam desligados um do outro. Escolha a certa.',
  'errors.atelier.price_cannot_negative': 'Um preço não pode ser negativo.',
  'errors.atelier.say_what_each_garment': 'Diga o que é cada peça.',
  'errors.atelier.say_why_order_cancelled': 'Diga porque a encomenda é cancelada.',
  'errors.atelier.no_stage_after_this': 'Não há nenhuma etapa depois desta.',
  'errors.atelier.stage_in_use': 'Peças na etapa “{stage}”: {count}. Mova-as antes de remover esta etapa.',
  'errors.atelier.there_no_stage_stage': 'Não existe a etapa {to_stage}.',
  'errors.atelier.user_not_allowed_approve': 'Essa pessoa não pode aprovar isto.',
  'errors.atelier.what_needs_managers_approval':
    '{action, select, handing_over_a_garment_with_money_owed {Entregar uma peça com dinheiro em dívida precisa da aprovação de um gerente.} leaving_a_balance_on_the_account {Deixar um saldo na conta precisa da aprovação de um gerente.} cancelling_an_order {Cancelar uma encomenda precisa da aprovação de um gerente.} other {{what}: é precisa a aprovação de um gerente.}}',
  'errors.atelier.whose_garment': 'Diga de quem é a peça.',
  'errors.atelier_clients.check_outside_outside_usual_range_value':
    'Verifique {outside}: fora do intervalo habitual ({value}).',
  'errors.atelier_clients.choose_picture': 'Escolha uma imagem.',
  'errors.atelier_clients.compare_measurements_same_person': 'Só se podem comparar medidas da mesma pessoa.',
  'errors.atelier_clients.enter_least_one_measurement': 'Escreva pelo menos uma medida.',
  'errors.atelier_clients.every_measurement_needs_name': 'Cada medida precisa de um nome.',
  'errors.atelier_clients.f_label_lowest_sensible_value_above':
    '{f_label}: o valor mínimo é maior do que o máximo.',
  'errors.atelier_clients.measurements_belong_named_client': 'As medidas são de um cliente com nome.',
  'errors.atelier_clients.name_template': 'Dê um nome ao modelo.',
  'errors.atelier_clients.say_whose_measurements_these_example_self':
    'Diga de quem são estas medidas, por exemplo “O próprio” ou “Filha”.',
  'errors.atelier_clients.template_needs_least_one_measurement':
    'Um modelo precisa de pelo menos uma medida.',
  'errors.atelier_clients.two_measurements_one_template_same_name':
    'Duas medidas de um modelo não podem ter o mesmo nome.',
  'errors.fashion.task_belongs_someone_else': 'Essa tarefa é de outra pessoa.',
  'errors.fashion_reminders.message_needs_some_words': 'A mensagem precisa de algumas palavras.',
  'errors.fashion_reminders.write_message': 'Escreva uma mensagem.',
  'errors.materials.choose_what_kind_material': 'Escolha o tipo de material.',
  'errors.materials.how_long_roll': 'Escreva o comprimento do rolo.',
  'errors.materials.material_not_kept_roll': 'Este material não se guarda em rolos.',
  'errors.materials.not_enough_p_name_rolls_available':
    'Não há {p_name} suficiente nos rolos: {picked} disponíveis.',
  'errors.materials.there_already_roll_roll_no': 'Já existe um rolo {roll_no}.',
  'errors.equipment.choose_what_kind_equipment': 'Escolha o tipo de equipamento.',
  'errors.equipment.bought_on_account':
    'Foi comprado a crédito, por isso o fornecedor não pode ser alterado.',
  'errors.equipment.how_many_litres': 'Escreva quantos litros.',
  'errors.equipment.meter_already_reads_run_hours': 'O contador já marca {run_hours}.',
  'errors.equipment.name_already_down_under_repair_no': '{a_name} já está em avaria, em {repair_no}.',
  'errors.equipment.repair_no_closed': 'A reparação {repair_no} está fechada.',
  'errors.equipment.say_how_often_every_so_many':
    'Diga com que frequência: a cada tantos dias, ou a cada tantas horas de uso.',
  'errors.equipment.what_did_cost': 'Escreva quanto custou.',
  'errors.equipment.owed_to_whom': 'Escolha o fornecedor a quem se deve.',
  'errors.equipment.serviced_meanwhile':
    'Outra pessoa registou esta revisão entretanto. Se a sua for outra, feche isto e abra de novo.',
  'errors.equipment.what_service': 'Diga qual é a revisão.',
  'errors.equipment.what_wrong': 'Diga o que está mal.',
  'errors.production.already_closed': 'Isto já foi fechado.',
  'errors.production.batch_b_status':
    'Este lote está {b_status, select, completed {concluído} other {cancelado}}.',
  'errors.production.batch_completed_after_finishing_quality':
    'Um lote conclui-se depois do acabamento ou do controlo de qualidade.',
  'errors.production.batch_moves_forward_rework_logged_instead':
    'Um lote só avança. Registe antes uma correção.',
  'errors.production.batch_no_b_status':
    'O lote {batch_no} está {b_status, select, completed {concluído} other {cancelado}}.',
  'errors.production.bill_materials_needs_least_one_material':
    'Uma lista de materiais precisa de pelo menos um material.',
  'errors.production.cost_too_large': 'Isso dá um valor grande demais. Verifique as quantidades e os preços.',
  'errors.production.count_least_one_good_piece_cancel': 'Conte pelo menos uma peça boa, ou cancele o lote.',
  'errors.production.count_what_made_complete_batch': 'Conte o que se fez para concluir o lote.',
  'errors.production.every_material_needs_quantity': 'Cada material precisa de uma quantidade.',
  'errors.production.material_cannot_contain_style_used_make':
    'Um material não pode conter o modelo que ajuda a fazer.',
  'errors.production.material_not_gone_batch': 'Esse material não entrou neste lote.',
  'errors.production.nothing_been_cut_batch_yet': 'Ainda nada foi cortado para este lote.',
  'errors.production.only_onhand_still_batch': 'Só {onHand} ainda estão com o lote.',
  'errors.production.plan_least_one_piece': 'Planeie pelo menos uma peça.',
  'errors.production.size_not_in_style':
    'Este modelo não existe em {size}. Adicione primeiro esse tamanho ao produto.',
  'errors.production.stock_not_counted':
    'O stock de {name} não é contado, por isso não podem entrar nele peças acabadas.',
  'errors.production.rework_belongs_batch_order': 'Uma correção pertence a um lote ou a uma encomenda.',
  'errors.production.say_what_wrong': 'Diga o que está mal.',
  'errors.production.there_no_stage_after': 'Não há etapa depois desta.',
  'errors.rtw.add_what_going': 'Adicione o que vai seguir.',
  'errors.rtw.choose_partner_store': 'Escolha a loja parceira.',
  'errors.rtw.consignment_no_settled': 'A consignação {consignment_no} está acertada.',
  'errors.rtw.report_taken_back': 'Esse relatório já foi anulado.',
  'errors.rtw.each_line_needs_quantity': 'Cada linha precisa de uma quantidade.',
  'errors.rtw.give_look_name': 'Dê um nome ao look.',
  'errors.rtw.how_many': 'Escreva quantos.',
  'errors.rtw.markdown_cannot_start_before_collection':
    'Uma baixa de preço não pode começar antes da coleção.',
  'errors.rtw.markdown_less_than_100': 'Uma baixa de preço tem de ser inferior a 100%.',
  'errors.rtw.more_than_pre_order_comes': 'Isso é mais do que o valor da pré-encomenda.',
  'errors.rtw.less_than_paid':
    'Isso é menos do que o sinal já pago. Cancele a pré-encomenda e registe uma nova.',
  'errors.rtw.name_collection': 'Dê um nome à coleção.',
  'errors.rtw.not_arrived_yet': 'Ainda não chegou.',
  'errors.rtw.only_partner_product_name_partner': 'Só {with_partner} de {product_name} estão com o parceiro.',
  'errors.rtw.pre_order_needs_named_client_call':
    'Uma pré-encomenda precisa de um cliente com nome a quem ligar.',
  'errors.rtw.preorder_no_closed': 'A pré-encomenda {preorder_no} está fechada.',
  'errors.rtw.say_why': 'Diga porquê.',
  'errors.rtw.two_markdowns_start_same_day': 'Duas baixas de preço começam no mesmo dia.',
  'errors.workforce.already_started': 'Esta tarefa já foi iniciada.',
  'errors.workforce.commission_between_0_100': 'Uma comissão é uma percentagem entre 0 e 100.',
  'errors.workforce.full_name_already_open_tasks_open':
    '{full_name} já tem {open, plural, one {# tarefa em aberto} other {# tarefas em aberto}}, de um máximo de {limit}.',
  'errors.workforce.more_than_planned':
    'Peças planeadas: {planned, number}. Cada pessoa recebe pelas peças da sua própria tarefa.',
  'errors.workforce.pieces_already_given':
    'Nesta etapa já foram dadas {given, number} de {planned, number} peças: {names}. Cada pessoa recebe pelas peças da sua própria tarefa.',
  'errors.workforce.how_much_comes_back_each_payroll': 'Escreva quanto se devolve em cada salário.',
  'errors.workforce.adjustment_stays':
    'Já entrou num processamento de salários. Registe um bónus ou um desconto pela diferença.',
  'errors.workforce.open_your_shift_before_paying_out': 'Abra o seu turno antes de pagar em dinheiro.',
  'errors.workforce.open_your_shift_before_paying_wages':
    'Abra o seu turno antes de pagar salários em dinheiro.',
  'errors.workforce.paid_run_stays_record': 'Um processamento pago fica registado.',
  'errors.workforce.period_already_been_paid_run_no': 'Este período já foi pago, em {run_no}.',
  'errors.workforce.period_ends_before_starts': 'O período termina antes de começar.',
  'errors.workforce.rate_cannot_negative': 'Um preço não pode ser negativo.',
  'errors.workforce.run_no_already_run_status':
    '{run_no} já está {run_status, select, posted {pago} other {descartado}}.',
  'errors.workforce.someone_cannot_supervise_themselves': 'Ninguém pode ser supervisor de si próprio.',
  'errors.workforce.stage_already_rate_garment': 'Essa etapa já tem um preço para esta peça.',
  'errors.workforce.task_closed': 'Esta tarefa está fechada.',
  'errors.workforce.task_one_garment_one_batch': 'Uma tarefa é para uma peça ou para um lote.',
  'errors.workforce.which_stage': 'Escolha a etapa.',
  'errors.hr.cannot_forget_yourself': 'Não pode remover a sua própria ficha.',
  'errors.hr.choose_a_working_day': 'Escolha pelo menos um dia de trabalho.',
  'errors.hr.date_format': 'Escreva a data como AAAA-MM-DD ({field}).',
  'errors.hr.department_exists': 'Já existe um departamento chamado {name}.',
  'errors.hr.department_has_people':
    '{count, plural, one {# pessoa ainda está neste departamento. Mude-a primeiro.} other {# pessoas ainda estão neste departamento. Mude-as primeiro.}}',
  'errors.hr.department_not_its_own_parent': 'Um departamento não pode fazer parte de si próprio.',
  'errors.hr.document_file_missing': 'Este ficheiro não está neste computador. Abra-o onde foi carregado.',
  'errors.hr.document_kind': 'Escolha o tipo de documento.',
  'errors.hr.document_too_big': 'O documento tem mais de 10 MB.',
  'errors.hr.document_type': 'Carregue um PDF, um documento Word ou uma imagem PNG, JPEG ou WebP.',
  'errors.hr.employee_no_taken': 'O número de empregado {employee_no} já está a ser usado.',
  'errors.hr.employment_type': 'Escolha um dos tipos de contrato.',
  'errors.hr.event_kind': 'Escolha o tipo de acontecimento.',
  'errors.hr.forget_only_former': 'Só se pode remover a ficha de quem já saiu.',
  'errors.hr.import_bad_amount': 'Não foi possível ler o valor em {column}.',
  'errors.hr.import_bad_date': 'Não foi possível ler uma data. Use AAAA-MM-DD ou DD/MM/AAAA.',
  'errors.hr.import_needs_name': 'A folha precisa de uma coluna com o nome completo de cada pessoa.',
  'errors.hr.import_number_of_other':
    '{name} tem o número {number} e {known} tem o {theirs}, que as folhas de cálculo escrevem da mesma forma. Se forem a mesma pessoa, mude antes o nome no registro do funcionário. Se não, dê outro número a {name}.',
  'errors.hr.import_only_name':
    'Esta linha só tem o nome “{name}”. Apague-a se for um título, ou dê um número à pessoa.',
  'errors.hr.import_row_no_name': 'Esta linha não tem nome.',
  'errors.hr.name_the_department': 'Dê um nome ao departamento.',
  'errors.hr.name_the_employee': 'Escreva o nome da pessoa.',
  'errors.hr.pay_model': 'Escolha salário, à hora, comissão, à peça ou misto.',
  'errors.hr.say_why': 'Diga porquê.',
  'errors.hr.working_day_times': 'O dia de trabalho tem de terminar depois de começar.',
  'errors.leave.already_decided':
    '{status, select, approved {Este pedido já está aprovado.} rejected {Este pedido já foi recusado.} other {Este pedido foi cancelado.}}',
  'errors.leave.decide_in_approvals': 'Este pedido decide-se em Aprovações.',
  'errors.leave.ends_before_starts': 'Uma ausência não pode terminar antes de começar.',
  'errors.leave.half_day_one_day': 'Meio dia é só num dia.',
  'errors.leave.holiday_exists': 'Já há um feriado em {date}.',
  'errors.leave.how_many_days': 'Escreva quantos dias.',
  'errors.leave.name_the_holiday': 'Dê um nome ao feriado.',
  'errors.leave.name_the_type': 'Dê um nome ao tipo de ausência.',
  'errors.leave.no_working_days': 'Não há dias úteis nessas datas.',
  'errors.leave.not_enough':
    'Isso gasta {days, plural, one {# dia} other {# dias}}, e {left, plural, one {resta #} other {restam #}}.',
  'errors.leave.not_yours_to_decide': 'Não lhe cabe a si decidir este pedido.',
  'errors.leave.overlaps': 'Já há uma ausência de {from, date} a {to, date}.',
  'errors.leave.started_already': 'Esta ausência já começou, por isso não pode ser cancelada.',
  'errors.leave.type_exists': 'Já existe um tipo de ausência chamado {name}.',
  'errors.payroll.bands_rise': 'Cada escalão de imposto tem de terminar acima do anterior.',
  'errors.payroll.component_exists': 'Já existe uma componente salarial chamada {name}.',
  'errors.payroll.draft_out_of_date':
    'Alguns trabalhos, bónus ou adiantamentos de {run_no} foram acertados ou mudados desde que foi preparado. Descarte-o e prepare os salários de novo.',
  'errors.payroll.pay_changed':
    'As horas, ausências ou impostos de {names} mudaram desde que {run_no} foi preparado. Prepare-o de novo: nenhum processamento posterior paga a diferença.',
  'errors.payroll.last_band_open': 'O último escalão de imposto não tem limite superior.',
  'errors.payroll.more_than_owed': 'Isso é mais do que os {owed} ainda em dívida.',
  'errors.payroll.name_the_component': 'Dê um nome à componente salarial.',
  'errors.payroll.open_band_last': 'Só o último escalão de imposto pode não ter limite superior.',
  'errors.payroll.percent_too_high': 'Uma percentagem pode ser no máximo 100.',
  'errors.payroll.rate_between_0_100': 'Uma taxa de imposto fica entre 0 e 100%.',
  'errors.payroll.rules_need_a_band': 'As regras de imposto precisam de pelo menos um escalão.',
  'errors.payroll.waiting_for_approval': 'Estes salários estão à espera de aprovação.',
  'errors.performance.not_own_feedback': 'Não pode dar um comentário a si próprio.',
  'errors.performance.not_own_reviewer': 'Ninguém pode avaliar-se a si próprio.',
  'errors.performance.review_moved_on': 'Esta avaliação já avançou e não pode ser mudada.',
  'errors.performance.review_not_complete': 'Esta avaliação ainda não está concluída.',
  'errors.recruitment.already_hired': 'Este candidato já foi contratado.',
  'errors.recruitment.hire_with_hire': 'Use Contratar para admitir alguém.',
  'errors.recruitment.name_the_applicant': 'Escreva o nome do candidato.',
  'errors.recruitment.name_the_job': 'Dê um título ao emprego.',
  'errors.recruitment.salary_range': 'O máximo do salário é menor do que o mínimo.',
  'errors.recruitment.stage': 'Escolha uma das etapas.',
  'errors.staff.clocking_out_come_after_clocking': 'A saída tem de ser depois da entrada.',
  'errors.staff.commission_percentage_between_0_100': 'Uma comissão é uma percentagem entre 0 e 100.',
  'errors.staff.pin_does_not_belong_anybody': 'Esse PIN não é de ninguém.',
  'errors.staff.say_why_hours_being_changed': 'Diga porque se mudam as horas.',
  'errors.staff.there_nothing_list': 'Não há nada na lista.',
  'errors.staff.you_already_clocked': 'Já marcou a entrada.',
  'errors.staff.you_not_clocked': 'Ainda não marcou a entrada.',
  'errors.woo.add_api_keys_first': 'Adicione primeiro as chaves de API da loja.',
  'errors.woo.add_woocommerce_api_keys_connection_first':
    'Adicione primeiro as chaves de API da loja à ligação.',
  'errors.woo.another_store':
    'O novo endereço leva a outra loja, que precisa da sua própria ligação. Volte a pôr o endereço antigo, ou desligue esta.',
  'errors.woo.choose_least_one_order_status_counts':
    'Escolha pelo menos um estado em que uma encomenda conte como vendida.',
  'errors.woo.conflict_already_been_settled': 'Este conflito já foi resolvido.',
  'errors.woo.connection_nobody_act_save_again_while':
    'A ligação não tem ninguém que atue por ela. Guarde-a de novo com a sua sessão aberta.',
  'errors.woo.give_connection_name': 'Dê um nome à ligação.',
  'errors.woo.leave_username_password_out_address':
    'Deixe o nome de utilizador e a palavra-passe fora do endereço.',
  'errors.woo.not_web_address_should_look_like':
    'Isso não é um endereço Web. Deve ser como https://shop.example.com.',
  'errors.woo.only_job_stopped_set_aside': 'Só se pode pôr de lado uma tarefa parada.',
  'errors.woo.only_job_stopped_tried_again': 'Só se pode repetir uma tarefa parada.',
  'errors.woo.order_number_currency_but_till_counts':
    'A encomenda {number} está em {currency}, mas a caixa trabalha em {currency2}.',
  'errors.woo.person_who_set_up_connection_been':
    'A pessoa que configurou esta ligação foi desativada. Guarde-a de novo com outra pessoa.',
  'errors.woo.person_who_set_up_connection_no':
    'A pessoa que configurou esta ligação já não existe. Guarde-a de novo com outra pessoa.',
  'errors.woo.public_webhook_address_must_use_https': 'O endereço público tem de usar https.',
  'errors.woo.public_webhook_address_not_web_address': 'O endereço público não é um endereço Web.',
  'errors.woo.sku_taken_on_website':
    'O site usa o SKU {sku} para outra coisa, como uma variante ou um conjunto. Dê outro SKU a um dos dois.',
  'errors.woo.turn_webhooks_enter_public_https_address':
    'Ative os webhooks e escreva primeiro o endereço https público.',
  'errors.woo.website_must_use_https_keys_never':
    'O site tem de usar https, para que as chaves nunca viajem à vista.',
  'errors.ai.proposal_expired': 'Esse rascunho expirou. Peça de novo ao assistente, se ainda o quiser.',
  'errors.ai.brief_not_allowed': 'A sua função não configura o resumo da manhã.',
  'errors.ai.brief_off': 'O resumo da manhã está desativado.',
  'errors.ai.brief_other_device':
    'O resumo da manhã é enviado por outra caixa. Envie-o de lá, ou desative-o e ative-o de novo aqui.',
  'errors.ai.allowance_used': 'As perguntas deste mês esgotaram-se. O limite renova-se no próximo mês.',
  'errors.ai.busy': 'O assistente está ocupado. Tente de novo daqui a um minuto.',
  'errors.ai.busy_here': 'O assistente ainda está a responder aqui. Espere por ele, ou pare-o primeiro.',
  'errors.ai.chat_off':
    'As perguntas ao assistente estão desativadas neste negócio. Um proprietário ou administrador ativa-as em Definições › Assistente de IA.',
  'errors.ai.conversation_not_found': 'Essa conversa não foi encontrada.',
  'errors.ai.failed': 'O assistente não conseguiu responder. Tente de novo.',
  'errors.ai.findings_off':
    'As observações estão desativadas neste negócio. Ative-as em Definições › Assistente de IA.',
  'errors.ai.insight_not_found': 'Essa observação já não está lá.',
  'errors.ai.not_enabled': 'O assistente não está ativado neste negócio.',
  'errors.ai.offline': 'O assistente precisa da Internet, e esta caixa está sem ligação.',
  'errors.ai.proposal_decided': 'Esse rascunho já foi aprovado ou descartado.',
  'errors.ai.proposal_not_allowed': 'A sua função não aprova este tipo de rascunho. Peça a alguém que possa.',
  'errors.ai.proposal_not_found': 'Esse rascunho já não está lá.',
  'errors.ai.proposal_interrupted':
    'Uma aprovação anterior deste rascunho foi interrompida. Abra o ecrã para ver se chegou a ser feita.',
  'errors.ai.module_off': 'Ative primeiro o módulo “{module}” em Definições › Módulos.',
  'errors.ai.no_relay':
    'Esta caixa não está ligada ao serviço na nuvem da Zorvaline, que escreve as respostas do assistente.',
  'errors.ai.service_off': 'O assistente não está disponível de momento.',
  'errors.ai.step_failed': 'Não foi possível consultar isso',
  'errors.ai.step_looking': 'A consultar números…',
  'errors.ai.step_refused': 'A sua função não mostra isso',
  'errors.ai.too_long':
    'Isso exigiu mais consultas do que uma pergunta permite. Pergunte uma parte mais pequena.',
};
