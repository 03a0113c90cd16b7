import type { SeedSet } from './seedSet.ts';

// biome-ignore format: one record a line
export const laundry: SeedSet = {
  categories: ['Retail'],
  products: [
    { name: 'Garment Bag', cat: 'Retail', price: 500, cost: 200, stock: 100, reorder: 20 },
    { name: 'Fabric Freshener', cat: 'Retail', price: 1500, cost: 900, stock: 60, reorder: 10 },
  ],
  customers: [
    { name: 'Chioma Eze', phone: '08034440001' },
    { name: 'Yusuf Garba', phone: '08034440002' },
    { name: 'Helen Carter', phone: '+447700900103' },
  ],
  suppliers: [
    { name: 'Clearwater Chemicals', phone: '08024440001', contact_person: 'Peter Aina' },
  ],
};

// biome-ignore format: one record a line
export const repair: SeedSet = {
  categories: ['Screens', 'Batteries', 'Chargers', 'Accessories', 'Components'],
  products: [
    { name: 'iPhone 13 Screen Assembly', cat: 'Screens', price: 65000, cost: 45000, stock: 5, reorder: 2 },
    { name: 'Samsung S22 Screen', cat: 'Screens', price: 72000, cost: 52000, stock: 4, reorder: 2 },
    { name: 'Universal Laptop Battery', cat: 'Batteries', price: 28000, cost: 18000, stock: 6, reorder: 2 },
    { name: 'iPhone Battery', cat: 'Batteries', price: 15000, cost: 8000, stock: 12, reorder: 4 },
    { name: 'USB-C Charging Port', cat: 'Components', price: 4000, cost: 1500, stock: 40, reorder: 10 },
    { name: '65W Laptop Charger', cat: 'Chargers', price: 12000, cost: 7000, stock: 10, reorder: 3 },
    { name: 'Tempered Glass Protector', cat: 'Accessories', price: 1500, cost: 400, stock: 120, reorder: 25 },
    { name: 'Phone Case', cat: 'Accessories', price: 2500, cost: 900, stock: 80, reorder: 15 },
    { name: 'Thermal Paste', cat: 'Components', price: 2000, cost: 900, stock: 30, reorder: 5 },
  ],
  customers: [
    { name: 'Kunle Ade', phone: '08035550001' },
    { name: 'Blessing Etim', phone: '08035550002' },
    { name: 'Sadiq Umar', phone: '08035550003' },
  ],
  suppliers: [
    { name: 'Circuit Parts Depot', phone: '08025550001', contact_person: 'Victor Ibe' },
    { name: 'Handset Spares Company', phone: '08025550002', contact_person: 'Lola Peters' },
  ],
};

// biome-ignore format: one record a line
export const salon: SeedSet = {
  categories: ['Hair', 'Nails', 'Skin', 'Products'],
  products: [
    { name: 'Haircut', cat: 'Hair', price: 5000, cost: 0, type: 'service' },
    { name: 'Wash & Blow Dry', cat: 'Hair', price: 4000, cost: 0, type: 'service' },
    { name: 'Braiding', cat: 'Hair', price: 15000, cost: 0, type: 'service' },
    { name: 'Hair Colouring', cat: 'Hair', price: 18000, cost: 0, type: 'service' },
    { name: 'Manicure', cat: 'Nails', price: 4500, cost: 0, type: 'service' },
    { name: 'Pedicure', cat: 'Nails', price: 5500, cost: 0, type: 'service' },
    { name: 'Facial', cat: 'Skin', price: 12000, cost: 0, type: 'service' },
    { name: 'Shampoo 500ml', cat: 'Products', price: 3500, cost: 2100, stock: 30, reorder: 6 },
    { name: 'Hair Oil 100ml', cat: 'Products', price: 2500, cost: 1400, stock: 24, reorder: 6 },
  ],
  customers: [
    { name: 'Tola Akande', phone: '08037770001' },
    { name: 'Ifeoma Chukwu', phone: '08037770002' },
  ],
  suppliers: [
    { name: 'Glow Beauty Supplies', phone: '08027770001', contact_person: 'Rita Dike' },
  ],
};

// biome-ignore format: one record a line
export const gym: SeedSet = {
  categories: ['Passes', 'Drinks', 'Supplements', 'Gear'],
  products: [
    { name: 'Day Pass', cat: 'Passes', price: 3000, cost: 0, type: 'service' },
    { name: 'Personal Training Session', cat: 'Passes', price: 10000, cost: 0, type: 'service' },
    { name: 'Towel Hire', cat: 'Passes', price: 500, cost: 0, type: 'service' },
    { name: 'Bottled Water 75cl', cat: 'Drinks', price: 300, cost: 120, stock: 120, reorder: 24 },
    { name: 'Protein Shake', cat: 'Drinks', price: 2500, cost: 1400, stock: 48, reorder: 12 },
    { name: 'Whey Protein 1kg', cat: 'Supplements', price: 35000, cost: 26000, stock: 10, reorder: 3 },
    { name: 'Gym Gloves', cat: 'Gear', price: 6000, cost: 3200, stock: 15, reorder: 4 },
  ],
  customers: [
    { name: 'Femi Balogun', phone: '08038880001' },
    { name: 'Aisha Danjuma', phone: '08038880002' },
  ],
  suppliers: [
    { name: 'Peak Fitness Supplies', phone: '08028880001', contact_person: 'Mark Udo' },
  ],
};

// biome-ignore format: one record a line
export const fashionDesign: SeedSet = {
  categories: ['Accessories'],
  products: [
    { name: 'Silk pocket square', cat: 'Accessories', price: 6500, cost: 2500, stock: 40, reorder: 10, barcode: '2009000000017' },
    { name: 'Beaded cufflinks', cat: 'Accessories', price: 9000, cost: 3500, stock: 30, reorder: 6, barcode: '2009000000025' },
    { name: 'Fila cap', cat: 'Accessories', price: 12000, cost: 5000, stock: 32, reorder: 6, barcode: '2009000000032' },
    { name: 'Coral bead necklace', cat: 'Accessories', price: 45000, cost: 22000, stock: 8, reorder: 2, barcode: '2009000000049' },
  ],
  customers: [
    { name: 'Walk-in RTW buyer', phone: '08030200001' },
  ],
  suppliers: [],
};
