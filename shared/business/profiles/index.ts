import type { BusinessType } from '../businessTypes.ts';
import { fashionDesignProfile } from './fashionDesign.ts';
import { gymProfile } from './gym.ts';
import { hospitality } from './hospitality.ts';
import { laundryProfile } from './laundry.ts';
import { pharmacyProfile } from './pharmacy.ts';
import type { BusinessProfile } from './profile.ts';
import { repairProfile } from './repair.ts';
import { retail } from './retail.ts';
import { serviceProfile } from './service.ts';
import { BULK_TILL, warehouseProfile } from './warehouse.ts';

/**
 * What a new business of each type starts with, before the adjustments of `resolution.ts`: read a profile
 * through `getProfile`, not here. The order is that of the type picker.
 */
export const PROFILES: { readonly [Type in BusinessType]: BusinessProfile<Type> } = {
  supermarket: retail(
    'supermarket',
    'Supermarket',
    'Fast barcode checkout, stock control, promotions and loyalty.',
    '#4f46e5',
  ),
  grocery: retail(
    'grocery',
    'Grocery Store',
    'Everyday groceries with weighed and packaged items.',
    '#16a34a',
  ),
  minimart: retail('minimart', 'Mini Mart', 'Small convenience store with quick checkout.', '#0ea5e9'),
  mall: retail(
    'mall',
    'Shopping Mall / Department Store',
    'Large multi-department retail with branches.',
    '#7c3aed',
  ),
  retail: retail('retail', 'Retail Shop', 'General retail with barcodes, stock and customers.', '#4f46e5'),
  fashion: retail(
    'fashion',
    'Fashion Store',
    'Clothing and footwear with size and colour variants.',
    '#db2777',
    { demoSeed: 'fashion' },
  ),
  bookshop: retail('bookshop', 'Bookshop', 'Books and stationery with ISBN barcodes.', '#b45309'),
  hardware: retail(
    'hardware',
    'Hardware Shop',
    'Tools and building materials sold by unit and length.',
    '#57534e',
  ),
  spare_parts: retail(
    'spare_parts',
    'Spare Parts',
    'Automotive and machine parts with part numbers.',
    '#1d4ed8',
  ),
  furniture: retail('furniture', 'Furniture Store', 'High-value items, deposits and deliveries.', '#92400e'),
  bakery: retail('bakery', 'Bakery', 'Fresh baked goods with daily production.', '#ea580c', {
    demoSeed: 'bakery',
  }),
  manufacturer: retail(
    'manufacturer',
    'Manufacturer',
    'Makes what it sells: raw materials, production batches and finished stock.',
    '#b45309',
    { family: 'making' },
  ),
  wholesale: retail(
    'wholesale',
    'Wholesale',
    'Bulk sales, wholesale price lists and customer credit.',
    '#0f766e',
    { pos: BULK_TILL },
  ),
  distributor: warehouseProfile(
    'distributor',
    'Distributor',
    'Distribution with routes, transfers and wholesale customers.',
    '#0f766e',
  ),
  warehouse: warehouseProfile(
    'warehouse',
    'Warehouse',
    'Receiving, put-away, picking, packing, dispatch and cycle counts.',
    '#475569',
  ),
  pharmacy: pharmacyProfile,
  restaurant: hospitality(
    'restaurant',
    'Restaurant',
    'Tables, waiters, kitchen tickets, KDS, courses and split bills.',
    '#ea580c',
  ),
  cafe: hospitality('cafe', 'Café', 'Counter orders, modifiers and quick service.', '#a16207', {
    pos: {
      layout: 'grid',
      barcodeFirst: false,
      showTiles: true,
      defaultCategoryFilter: true,
      notePresets: ['Oat milk', 'Extra shot', 'To stay', 'Decaf'],
      orderTypes: ['Eat in', 'Takeaway'],
    },
  }),
  bar: hospitality('bar', 'Bar', 'Tabs, tables and quick drinks service.', '#9333ea'),
  fastfood: hospitality(
    'fastfood',
    'Fast Food',
    'Counter service with kitchen display and takeaway.',
    '#dc2626',
    {
      pos: {
        layout: 'grid',
        barcodeFirst: false,
        showTiles: true,
        defaultCategoryFilter: true,
        notePresets: ['No onions', 'Extra spicy', 'Sauce on the side', 'Meal deal'],
        orderTypes: ['Eat in', 'Takeaway', 'Delivery'],
      },
    },
  ),
  laundry: laundryProfile(
    'laundry',
    'Laundry',
    'Tickets, garments, services, processing status and collections.',
    '#0284c7',
  ),
  drycleaner: laundryProfile(
    'drycleaner',
    'Dry Cleaner',
    'Garment tickets with stain notes and turnaround times.',
    '#0369a1',
  ),
  tailoring: laundryProfile(
    'tailoring',
    'Tailoring',
    'Measurements, orders, fittings and collections.',
    '#7c2d12',
    {
      terminology: {
        product: 'Material',
        products: 'Materials',
        sale: 'Sale',
        sales: 'Sales',
        customer: 'Client',
        pos: 'Counter Sale',
        ticket: 'Order',
      },
    },
  ),
  repair: repairProfile(
    'repair',
    'Repair Centre',
    'Job cards, diagnostics, technicians, parts and approvals.',
    '#7c3aed',
  ),
  electronics_repair: repairProfile(
    'electronics_repair',
    'Electronics Repair',
    'Repair jobs for electronics with serial tracking.',
    '#6d28d9',
  ),
  phone_repair: repairProfile(
    'phone_repair',
    'Phone Repair',
    'IMEI tracking, screen and battery replacements.',
    '#5b21b6',
  ),
  auto_workshop: repairProfile(
    'auto_workshop',
    'Automobile Workshop',
    'Vehicle job cards, parts and labour.',
    '#1e3a8a',
    {
      terminology: {
        product: 'Part',
        products: 'Parts & Services',
        sale: 'Invoice',
        sales: 'Invoices',
        customer: 'Vehicle Owner',
        pos: 'Counter Sale',
        job: 'Work Order',
      },
    },
  ),
  fashion_design: fashionDesignProfile,
  salon: serviceProfile(
    'salon',
    'Beauty Salon',
    'Services, stylists, products and client history.',
    '#be185d',
  ),
  spa: serviceProfile('spa', 'Spa', 'Treatments, therapists and packages.', '#0d9488'),
  gym: gymProfile,
  service: serviceProfile(
    'service',
    'Service Business',
    'Invoicing for services with optional stock.',
    '#2563eb',
  ),
  general: retail(
    'general',
    'General Business',
    'A balanced setup for any business that sells products or services.',
    '#4f46e5',
    { family: 'general', demoSeed: 'general' },
  ),
};
