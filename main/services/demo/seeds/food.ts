import type { SeedSet } from './seedSet.ts';

// biome-ignore format: one record a line
export const restaurant: SeedSet = {
  categories: ['Starters', 'Mains', 'Grill', 'Sides', 'Desserts', 'Drinks', 'Bar'],
  products: [
    { name: 'Spring Rolls', cat: 'Starters', price: 1800, cost: 700, type: 'service' },
    { name: 'Pepper Soup', cat: 'Starters', price: 3000, cost: 1200, type: 'service' },
    { name: 'Jollof Rice & Chicken', cat: 'Mains', price: 4500, cost: 1800, type: 'service' },
    { name: 'Grilled Fish', cat: 'Grill', price: 7500, cost: 3500, type: 'service' },
    { name: 'Beef Burger', cat: 'Mains', price: 4800, cost: 2000, type: 'service' },
    { name: 'Margherita Pizza', cat: 'Mains', price: 6500, cost: 2500, type: 'service' },
    { name: 'Suya Platter', cat: 'Grill', price: 5500, cost: 2600, type: 'service' },
    { name: 'French Fries', cat: 'Sides', price: 1500, cost: 500, type: 'service' },
    { name: 'Plantain', cat: 'Sides', price: 1200, cost: 400, type: 'service' },
    { name: 'Chocolate Cake', cat: 'Desserts', price: 2500, cost: 900, type: 'service' },
    { name: 'Ice Cream', cat: 'Desserts', price: 1800, cost: 600, type: 'service' },
    { name: 'Soft Drink', cat: 'Drinks', price: 600, cost: 250, stock: 144, reorder: 24 },
    { name: 'Bottled Water', cat: 'Drinks', price: 400, cost: 150, stock: 200, reorder: 48 },
    { name: 'Fresh Juice', cat: 'Drinks', price: 1800, cost: 600, type: 'service' },
    { name: 'Lager Beer', cat: 'Bar', price: 1500, cost: 800, stock: 120, reorder: 24 },
    { name: 'House Wine (glass)', cat: 'Bar', price: 3000, cost: 1200, type: 'service' },
  ],
  customers: [
    { name: 'Ngozi Umeh', phone: '08032220001' },
    { name: 'Tom Becker', phone: '+447700900102' },
  ],
  suppliers: [
    { name: 'Market Fresh Produce', phone: '08022220001', contact_person: 'Bisi Lawal' },
    { name: 'Coastline Drinks', phone: '08022220002', contact_person: 'Emeka Obi' },
  ],
};

// biome-ignore format: one record a line
export const bakery: SeedSet = {
  categories: ['Bread', 'Pastries', 'Cakes', 'Drinks'],
  products: [
    { name: 'White Loaf', cat: 'Bread', price: 1000, cost: 600, stock: 60, reorder: 15, barcode: '9001000000015' },
    { name: 'Wheat Loaf', cat: 'Bread', price: 1300, cost: 780, stock: 40, reorder: 10, barcode: '9001000000022' },
    { name: 'Croissant', cat: 'Pastries', price: 700, cost: 320, stock: 48, reorder: 12 },
    { name: 'Meat Pie', cat: 'Pastries', price: 800, cost: 420, stock: 50, reorder: 12 },
    { name: 'Doughnut', cat: 'Pastries', price: 400, cost: 160, stock: 72, reorder: 18 },
    { name: 'Chocolate Cake (slice)', cat: 'Cakes', price: 1500, cost: 650, stock: 16, reorder: 6 },
    { name: 'Birthday Cake 8"', cat: 'Cakes', price: 18000, cost: 8000, type: 'service' },
    { name: 'Coffee', cat: 'Drinks', price: 1200, cost: 350, type: 'service' },
  ],
  customers: [
    { name: 'Funke Ajayi', phone: '08030100001' },
  ],
  suppliers: [
    { name: 'Golden Grain Flour', phone: '08020100001', contact_person: 'Hassan Idris' },
  ],
};
