/*
 * Supplies the Spanish wording for an in-app help area: a search prompt, a link to the manual, a
 * form for asking support, and a set of how-to topics. The text sits in one flat object whose
 * dotted keys carry the structure, so a topic is nothing more than the entries sharing a prefix
 * such as `help.topic.drawer`. Nothing here runs or holds state. The type import is erased on
 * compilation, which leaves a plain data module that a reader looks up by key, filling the one
 * placeholder, `{reference}`, when a request has been sent.
 */
import type { Texts } from '../texts.ts';

/**
 * Each topic has a `title`, a `tags` entry and steps numbered from 1 without gaps;
 * `help.topic.kds` ends at `step.2`, `help.topic.till_trade_work` at `step.6`. When removing a
 * step, renumber those after it so the sequence stays whole. Tags are lowercase words separated by
 * spaces, with regional synonyms such as "mesero camarero", so they read as keywords, not as a
 * sentence. Labels in «» and keys such as F8 are typed into the text, not looked up, so renaming a
 * button or moving a shortcut leaves the step wrong until it is edited here too.
 */
export const help: Texts = {
  'help.title': 'Ayuda',
  'help.tab.guide': 'Cómo funciona',
  'help.tab.support': 'Pedir ayuda',
  'help.search': '¿Qué quiere hacer?',
  'help.empty.title': 'No hay nada aquí sobre eso',
  'help.manual': 'Abrir el manual de usuario',
  'help.support.area': 'Qué tipo de problema',
  'help.support.subject': 'En pocas palabras',
  'help.support.contact': 'Cómo contactarlo',
  'help.support.contact_hint': 'Opcional: un teléfono o un correo.',
  'help.support.send': 'Enviar a soporte',
  'help.support.sent': 'Enviado · {reference}',
  'help.support.failed': 'No se pudo enviar',
  'help.empty.message': 'Pruebe con menos palabras, o pida ayuda en la otra pestaña y alguien le responderá.',
  'help.keys_note':
    'Las teclas de la caja aparecen en sus propios botones, y Ctrl K lleva a cualquier pantalla por su nombre.',
  'help.manual_hint':
    'Todas las funciones, dónde encontrarlas y cómo usarlas, paso a paso. Abre el sitio web de Zorvaline.',
  'help.support.intro':
    'Esto llega a quien lleva el sistema en su negocio. Primero se anota en este equipo, así que no se pierde sin conexión y sale en cuanto la hay.',
  'help.support.subject_placeholder': 'La impresora de recibos dejó de funcionar tras la actualización',
  'help.support.body': 'Qué pasó',
  'help.support.body_hint':
    'Qué hizo, qué esperaba y qué ocurrió. La versión y la pantalla en que estaba se adjuntan solas.',
  'help.support.sent_body':
    'Quien lleva este sistema ya lo tiene, en la campana de aquí y por correo si está configurado.',
  'help.area.broken': 'Algo no funciona',
  'help.area.cannot': 'No puedo hacer lo que necesito',
  'help.area.figure': 'Una cifra parece incorrecta',
  'help.area.hardware': 'Impresión o aparatos',
  'help.area.other': 'Otra cosa',
  'help.topic.taking_sale.title': 'Hacer una venta',
  'help.topic.taking_sale.tags':
    'vender cobrar pagar pago efectivo tarjeta escanear código de barras recibo cambio vuelto carrito',
  'help.topic.taking_sale.step.1': 'Abra «Caja». Si no hay ningún turno abierto, abra antes uno con F7.',
  'help.topic.taking_sale.step.2':
    'Escanee cada artículo, toque su botón, o presione F1 y escriba su nombre.',
  'help.topic.taking_sale.step.3':
    'Toque una línea del carrito para cambiarla. F2 agrega un cliente. F6 da un descuento en toda la venta, si su rol lo permite.',
  'help.topic.taking_sale.step.4':
    'Presione F8 para cobrar, elija cómo paga el cliente y, si es en efectivo, escriba cuánto le entrega. Presione F8 otra vez y después «Confirmar». Con el efectivo exacto, F9 lo lleva directamente a «Confirmar».',
  'help.topic.taking_sale.step.5':
    'Entregue el cambio que se muestra. «Imprimir recibo» lo imprime, y ya puede atender al siguiente cliente.',
  'help.topic.holding_sale.title': 'Dejar una venta en espera y retomarla',
  'help.topic.holding_sale.tags': 'pausar aparcar suspender retomar después espera pendiente',
  'help.topic.holding_sale.step.1':
    'Con la mercancía en el carrito, presione F4 o «Pausar». El carrito queda libre para el siguiente cliente.',
  'help.topic.holding_sale.step.2': 'Presione F3 o «En espera» para ver las ventas que esperan.',
  'help.topic.holding_sale.step.3': 'Presione «Retomar» para devolver una al carrito.',
  'help.topic.refunds.title': 'Reembolsos, anulaciones y regalos',
  'help.topic.refunds.tags':
    'reembolso devolver anular cancelar devolución dinero error gratis cortesía regalo',
  'help.topic.refunds.step.1':
    'Para recibir mercancía de vuelta, presione F1 en la caja, escriba el número del recibo y presione Intro, o abra la venta en «Recientes» de la caja o en «Ventas». Presione «Devolver artículos» y escriba cuántos vuelven y por qué.',
  'help.topic.refunds.step.2':
    'Para cancelar una venta que fue un error, ábrala y presione «Anular». Tanto los reembolsos como las anulaciones piden el PIN de un supervisor, que se define en Configuración › Supervisores.',
  'help.topic.refunds.step.3':
    'Para regalar algo, toque su línea en la caja, presione «Descuento», elija «Regalar» y diga por qué.',
  'help.topic.refunds.step.4':
    'Para deshacer una devolución mal registrada, vuelva a vender los mismos artículos, pagados de la forma en que se reembolsaron.',
  'help.topic.drawer.title': 'Abrir y cerrar el cajón',
  'help.topic.drawer.tags': 'turno caja fondo efectivo contar arqueo cerrar abrir sobra falta',
  'help.topic.drawer.step.1':
    'En la caja, presione F7 y después «Abrir un turno». Escriba el «Fondo de caja inicial» y presione «Abrir turno».',
  'help.topic.drawer.step.2':
    'Registre el dinero que entra en el cajón o sale de él sin una venta con «Entrada de efectivo» y «Salida de efectivo», en «Turno». Si lo gastó, regístrelo también en «Gastos» y elija este efectivo en «Pagado desde».',
  'help.topic.drawer.step.3':
    'Al final, presione «Cerrar turno», cuente el cajón y escriba el «Efectivo contado». Verá al momento si sobra o falta.',
  'help.topic.drawer.step.4':
    'Los turnos anteriores y sus informes están en «Efectivo y turnos», en «Ventas».',
  'help.topic.drawer.step.5':
    'El dinero que faltaba en un recuento puede aparecer después, por ejemplo en manos de un repartidor. Abra allí ese turno, presione «Corregir recuento» y escriba el recuento con ese dinero. Luego póngalo en el cajón con «Entrada de efectivo».',
  'help.topic.adding_stock.title': 'Agregar mercancía y ponerle precio',
  'help.topic.adding_stock.tags':
    'producto artículo precio costo código de barras nuevo importar hoja de cálculo cantidad ajustar',
  'help.topic.adding_stock.step.1': 'Abra «Productos» y presione el botón con el signo más.',
  'help.topic.adding_stock.step.2':
    'Escriba su nombre, el «Precio de costo» y el «Precio de venta», y escanee su código en «Código de barras».',
  'help.topic.adding_stock.step.3':
    'Escriba las «Existencias iniciales». Si se le pregunta «¿De dónde viene?», indique si es mercancía nueva. Ponga un «Nivel de reposición» para saber cuándo quedan pocas, y guarde.',
  'help.topic.adding_stock.step.4':
    'Para muchos productos a la vez, guarde su hoja de cálculo como CSV y presione «Importar». Para corregir una cantidad después, presione «Ajustar» en «Inventario».',
  'help.topic.counting.title': 'Contar el estante',
  'help.topic.counting.tags': 'contar inventario conteo recuento estante falta diferencia',
  'help.topic.counting.step.1':
    'Abra «Conteo de inventario», en «Inventario», y presione «Iniciar un conteo».',
  'help.topic.counting.step.2':
    'Elija un «Conteo completo» o un «Conteo parcial» y presione «Iniciar». Para contar solo algunos productos, selecciónelos en «Productos» y presione «Contar».',
  'help.topic.counting.step.3':
    'Elija «Ante los estantes, ahora» o «De una lista en papel», y escriba junto a cada producto lo que contó. «Guardar avance» lo conserva para después.',
  'help.topic.counting.step.4': 'Presione «Aplicar ahora» para poner las existencias que contó.',
  'help.topic.buying.title': 'Comprar más mercancía',
  'help.topic.buying.tags': 'compra orden pedido proveedor reponer recibir entrega mercancía',
  'help.topic.buying.step.1':
    'En «Compras», presione «Orden de compra nueva», o deje que «Sugerir reposición» la calcule según sus ventas.',
  'help.topic.buying.step.2':
    'Abra la orden, presione «Aprobar», y «Marcar como pedida» cuando el proveedor la tenga.',
  'help.topic.buying.step.3':
    'Cuando llegue la mercancía, presione «Recibir mercancía» y escriba lo que llegó. Suben las existencias y lo que debe al proveedor.',
  'help.topic.reading_day.title': 'Leer el día',
  'help.topic.reading_day.tags': 'panel informe recaudación ganancia resumen fin del día cierre exportar',
  'help.topic.reading_day.step.1':
    'El «Panel» muestra la recaudación, lo más vendido y lo que requiere atención. Elija el período arriba.',
  'help.topic.reading_day.step.2':
    'En «Informes» está el detalle. Elija un informe y sus días; «Exportar CSV» lo guarda para una hoja de cálculo.',
  'help.topic.reading_day.step.3':
    'Para recibir un resumen cada noche, presione «Programar un informe» en Configuración › Notificaciones. Antes hay que configurar ahí el correo o WhatsApp.',
  'help.topic.offline.title': 'Trabajar sin conexión y ponerse al día',
  'help.topic.offline.tags': 'internet conexión red sincronizar nube',
  'help.topic.offline.step.1':
    'Siga vendiendo: los registros están en este equipo. Solo una caja vinculada necesita que su caja principal esté encendida.',
  'help.topic.offline.step.2':
    'Los mensajes y los cambios para otros equipos esperan, y salen solos cuando vuelve la conexión.',
  'help.topic.offline.step.3':
    'Configuración › Sincronización muestra los cambios que aún esperan, y «Sincronizar ahora» los envía al momento. Los mensajes en espera están en Configuración › Notificaciones.',
  'help.topic.permissions.title': 'Quién puede hacer qué',
  'help.topic.permissions.tags': 'usuario personal rol permiso derecho pin contraseña supervisor',
  'help.topic.permissions.step.1':
    'Abra «Usuarios y roles», en «Configuración», presione «Agregar una persona» y dele un rol, una contraseña y un PIN.',
  'help.topic.permissions.step.2':
    'Presione «Roles» para ver qué puede hacer cada uno, y allí «Rol nuevo» para crear el suyo.',
  'help.topic.permissions.step.3':
    'En la caja, el PIN de un supervisor permite lo que alguien no puede hacer solo, como un reembolso o un descuento en una línea. El «Registro de auditoría», también en «Configuración», muestra quién hizo qué.',
  'help.topic.own.title': 'Ponerlo a su gusto',
  'help.topic.own.tags': 'logotipo logo color tema oscuro idioma texto recibo módulo función',
  'help.topic.own.step.1':
    'Ponga su logotipo y sus colores en Configuración › Marca, y elija claro u oscuro en Configuración › Apariencia.',
  'help.topic.own.step.2':
    'Diseñe su recibo en Configuración › Recibos, y cambie cualquier palabra de las pantallas en Configuración › Traducciones.',
  'help.topic.own.step.3':
    'Active y desactive funciones en Configuración › Módulos. Antes de empezar a vender, borre los datos de ejemplo en Configuración › Borrar datos y empezar.',
  'help.topic.restaurant.title': 'Mesas, pedidos y cocina',
  'help.topic.restaurant.tags': 'mesa pedido mesero camarero cocina cuenta dividir comensal sala',
  'help.topic.restaurant.step.1': 'En «Mesas», toque una mesa libre y diga cuántos comensales hay.',
  'help.topic.restaurant.step.2':
    'Toque los platos y envíelos a la cocina. Imprima cada comanda que aparece, o ciérrela si la cocina tiene pantalla; «Mover», «Unir» y «Dividir» están en el pedido.',
  'help.topic.restaurant.step.3':
    'Cuando los comensales quieran pagar, presione el botón con el importe de la cuenta y después «Cobrar en caja».',
  'help.topic.restaurant.step.4':
    'En el mostrador, registre los platos, presione «Mesas» y después «Para llevar», y envíelos a la cocina. Lo que se paga enseguida en la caja no llega a la cocina.',
  'help.topic.kds.title': 'La pantalla de cocina',
  'help.topic.kds.tags': 'cocina pantalla comanda estación cocinero listo servido',
  'help.topic.kds.step.1':
    'Abra «Cocina», o presione «Pantalla de cocina» en «Mesas» para tener una ventana propia. Elija su estación arriba.',
  'help.topic.kds.step.2':
    'Presione «Aceptar» al empezar una comanda, «Lista» cuando se pueda recoger, y «Servida» cuando haya salido.',
  'help.topic.laundry.title': 'Boletas de lavandería',
  'help.topic.laundry.tags':
    'lavandería lavar limpieza en seco tintorería prenda ropa boleta recogida retirar',
  'help.topic.laundry.step.1':
    'En «Boletas», presione «Boleta nueva», elija el cliente y agregue cada prenda con su servicio.',
  'help.topic.laundry.step.2': 'Abra la boleta para pasarla de etapa en etapa hasta que esté «Lista».',
  'help.topic.laundry.step.3':
    'Cuando el cliente la retire, cóbrela en la caja desde la boleta, o con F5 en la caja. Para cobrar algo antes, llene «Anticipo que se pide» en la boleta.',
  'help.topic.repair.title': 'Reparaciones',
  'help.topic.repair.tags': 'reparación aparato teléfono celular fallo avería técnico repuesto mano de obra',
  'help.topic.repair.step.1':
    'En «Reparaciones», presione «Reparación nueva» y escriba el cliente, el artículo y el «Fallo indicado».',
  'help.topic.repair.step.2':
    'Abra la reparación para cambiar su etapa. «Agregar repuesto» toma un repuesto de las existencias, y en «Editar» están el diagnóstico y la mano de obra.',
  'help.topic.repair.step.3':
    'Cuando esté lista, cóbrela en la caja desde la reparación, o con F5 en la caja.',
  'help.topic.pharmacy.title': 'Dispensación y caducidad',
  'help.topic.pharmacy.tags':
    'farmacia receta medicamento medicina lote caducidad vencimiento dispensar libro',
  'help.topic.pharmacy.step.1':
    'Abra «Dispensación», en «Inventario», y agregue los medicamentos. Se toma primero el lote que caduca antes.',
  'help.topic.pharmacy.step.2':
    'Para un medicamento controlado, escriba el médico y el número de receta. Después, cóbrelo en la caja.',
  'help.topic.pharmacy.step.3':
    '«Caducidad» muestra los lotes que están por caducar, y «Libro de recetas», lo que se dispensó. Desactive ahí «Solo controlados» para verlo todo.',
  'help.topic.warehouse.title': 'Preparar, embalar y enviar',
  'help.topic.warehouse.tags': 'almacén bodega ubicación preparar embalar enviar despachar guardar picking',
  'help.topic.warehouse.step.1':
    'Abra «Almacén», en «Inventario». Agregue sus estantes en «Ubicaciones» y después presione «Ubicar» junto a la mercancía que llegó.',
  'help.topic.warehouse.step.2':
    'En «Preparación», presione «Lista de preparación nueva» y agregue la mercancía. Si ya está vendida, escriba el número del recibo en «Referencia», o se descontará dos veces de las existencias. Tome cada línea de su ubicación, y después embálela y envíela.',
  'help.topic.deliveries.title': 'Entregas a domicilio',
  'help.topic.deliveries.tags': 'entrega reparto repartidor dirección enviar domicilio delivery',
  'help.topic.deliveries.step.1':
    'Agregue el cliente a la venta con F2. Cuando esté completa, presione «Enviar a domicilio», escriba la dirección y presione «Enviar».',
  'help.topic.deliveries.step.2':
    'En «Entregas a domicilio», indique el repartidor y presione «Enviar». Presione «Entregada» cuando haya llegado.',
  'help.topic.appointments.title': 'Citas',
  'help.topic.appointments.tags': 'cita reserva agenda calendario servicio cliente turno',
  'help.topic.appointments.step.1':
    'En «Citas», elija el día y presione «Reservar». Escriba el cliente, el servicio y la hora.',
  'help.topic.appointments.step.2':
    'Presione «Llegó» cuando llegue el cliente, «Hecho» cuando termine y después «Cobrar en caja».',
  'help.topic.layby.title': 'Apartados',
  'help.topic.layby.tags': 'apartado apartar plazos anticipo reservar pagar después plan separe',
  'help.topic.layby.step.1':
    'Registre la mercancía y agregue el cliente con F2. Después presione F3, elija «Iniciar un apartado» y cobre el anticipo.',
  'help.topic.layby.step.2':
    'Lo encuentra otra vez en «En espera»: «Cobrar» recibe otro pago, y «Entregar» devuelve la mercancía al carrito, donde F8 cobra el resto. Se entrega donde se inició.',
  'help.topic.serials.title': 'Números de serie e IMEI',
  'help.topic.serials.tags': 'serie imei garantía unidad aparato',
  'help.topic.serials.step.1':
    'Edite el producto, active «Cada pieza tiene un número de serie» y guarde. Escanee los números al recibir la mercancía, o edite el producto de nuevo y agréguelos en «Números de serie».',
  'help.topic.serials.step.2':
    'La caja pregunta qué unidad entrega. Ctrl K encuentra después un número de serie.',
  'help.topic.backups.title': 'Mantenerlo a salvo',
  'help.topic.backups.tags': 'copia de seguridad respaldo restaurar backup usb nube recuperación perdido',
  'help.topic.backups.step.1':
    'En Configuración › Copias de seguridad, active «Hacer una copia cada día» y elija una carpeta, mejor en otro disco.',
  'help.topic.backups.step.2':
    '«Hacer copia ahora» crea una copia al momento. Con una cuenta en la nube, «Guardar también una copia en línea» protege de robos e incendios.',
  'help.topic.backups.step.3':
    'Para volver a una copia, presione «Restaurar» junto a ella. Lo que se registró después de esa copia ya no estará en el programa.',
  'help.topic.till_trade_work.title': 'Cobrar boletas, reparaciones y pedidos en la caja',
  'help.topic.till_trade_work.tags': 'trabajo boleta reparación pedido cobrar saldo retirar cuenta',
  'help.topic.till_trade_work.step.1': 'En la caja, presione F5 o «Trabajos pendientes».',
  'help.topic.till_trade_work.step.2':
    'Busque la boleta, la reparación o el pedido por su número, o por el nombre o teléfono del cliente.',
  'help.topic.till_trade_work.step.3': 'Elíjalo. Si se le pregunta «Qué se paga ahora», elija «Saldo».',
  'help.topic.till_trade_work.step.4':
    'Sus líneas pasan al carrito, menos el anticipo que se haya pagado. Puede agregar otros artículos.',
  'help.topic.till_trade_work.step.5': 'Presione F8 y cobre como en cualquier venta.',
  'help.topic.till_trade_work.step.6':
    'El trabajo queda marcado como pagado, y una boleta o reparación como retirada. Si la venta se anula, vuelve a estar abierto.',
  'help.topic.till_deposits.title': 'Cobrar un anticipo en la caja',
  'help.topic.till_deposits.tags': 'anticipo seña adelanto abono pago parcial',
  'help.topic.till_deposits.step.1':
    'Con el carrito vacío, presione F5 y elija la boleta, la reparación o el pedido. Una reparación que no está lista solo aparece si tiene un «Anticipo que se pide».',
  'help.topic.till_deposits.step.2':
    'Si se le pregunta «Qué se paga ahora», elija «Anticipo». Después escriba el importe y presione «Agregar a la venta».',
  'help.topic.till_deposits.step.3':
    'Presione F8, elija cómo se paga y, si es en efectivo, escriba cuánto le entregan. Presione «Cobrar anticipo» y después «Confirmar». Un anticipo no se puede pagar junto con otros artículos.',
  'help.topic.till_deposits.step.4': 'El cliente recibe un recibo de anticipo.',
  'help.topic.till_deposits.step.5': 'Al cobrar el trabajo, el anticipo se descuenta de la cuenta.',
  'help.topic.working_hours.title': 'Cambiar el horario de trabajo',
  'help.topic.working_hours.tags': 'horario horas extra retraso turno nómina sueldo',
  'help.topic.working_hours.step.1': 'En «Empleados», abra «Ajustes» y escriba el horario nuevo.',
  'help.topic.working_hours.step.2':
    'Si aparece «Este horario vale desde», elija su primer día. Para corregir un error, elija el primer día que estaba mal.',
  'help.topic.working_hours.step.3':
    'Si la nómina de esos días está preparada pero no pagada, ábrala, presione «Descartar» y prepárela otra vez.',
};
