import type { SeedSet } from './seedSet.ts';

// biome-ignore format: one record a line
export const supermarket: SeedSet = {
  categories: ['Beverages', 'Groceries', 'Toiletries', 'Household', 'Snacks', 'Dairy', 'Bakery'],
  products: [
    { name: 'Bottled Water 75cl', cat: 'Beverages', price: 150, cost: 90, stock: 240, reorder: 48, barcode: '6001234500011' },
    { name: 'Cola 50cl', cat: 'Beverages', price: 250, cost: 170, stock: 180, reorder: 36, barcode: '6001234500025' },
    { name: 'Orange Juice 1L', cat: 'Beverages', price: 950, cost: 680, stock: 60, reorder: 12, barcode: '6001234500032' },
    { name: 'Premium Rice 5kg', cat: 'Groceries', price: 8500, cost: 7000, stock: 40, reorder: 10, barcode: '6001234500049' },
    { name: 'Vegetable Oil 2L', cat: 'Groceries', price: 4200, cost: 3400, stock: 45, reorder: 10, barcode: '6001234500056' },
    { name: 'Sugar 1kg', cat: 'Groceries', price: 1200, cost: 950, stock: 80, reorder: 20, barcode: '6001234500063' },
    { name: 'Spaghetti 500g', cat: 'Groceries', price: 650, cost: 480, stock: 120, reorder: 24, barcode: '6001234500070' },
    { name: 'Toothpaste 120g', cat: 'Toiletries', price: 850, cost: 600, stock: 50, reorder: 12, barcode: '6001234500087' },
    { name: 'Bath Soap 3-pack', cat: 'Toiletries', price: 1100, cost: 780, stock: 64, reorder: 12, barcode: '6001234500094' },
    { name: 'Laundry Detergent 1kg', cat: 'Household', price: 2100, cost: 1600, stock: 6, reorder: 10, barcode: '6001234500103' },
    { name: 'Dishwashing Liquid', cat: 'Household', price: 900, cost: 620, stock: 36, reorder: 10, barcode: '6001234500117' },
    { name: 'Potato Chips 150g', cat: 'Snacks', price: 700, cost: 450, stock: 90, reorder: 20, barcode: '6001234500124' },
    { name: 'Chocolate Bar', cat: 'Snacks', price: 500, cost: 320, stock: 150, reorder: 30, barcode: '6001234500131' },
    { name: 'Fresh Milk 1L', cat: 'Dairy', price: 1300, cost: 1000, stock: 30, reorder: 12, barcode: '6001234500148' },
    { name: 'Yoghurt 500ml', cat: 'Dairy', price: 900, cost: 650, stock: 28, reorder: 10, barcode: '6001234500155' },
    { name: 'Sliced Bread', cat: 'Bakery', price: 1000, cost: 750, stock: 25, reorder: 10, barcode: '6001234500162' },
    { name: 'Eggs (crate of 30)', cat: 'Dairy', price: 3800, cost: 3200, stock: 15, reorder: 5, barcode: '6001234500179' },
    { name: 'Tomato Paste 400g', cat: 'Groceries', price: 600, cost: 420, stock: 100, reorder: 24, barcode: '6001234500186' },
  ],
  customers: [
    { name: 'Amina Yusuf', phone: '08031110001' },
    { name: 'Daniel Okafor', phone: '08031110002' },
    { name: 'Grace Adeyemi', phone: '08031110003' },
    { name: 'Priya Raman', phone: '+447700900101' },
  ],
  suppliers: [
    { name: 'Harbour Wholesale', phone: '08021110001', contact_person: 'Samuel Eze' },
    { name: 'Green Valley Farms', phone: '08021110002', contact_person: 'Halima Bello' },
    { name: 'Brightway Distributors', phone: '08021110003', contact_person: 'Tunde Bakare' },
  ],
};

// biome-ignore format: one record a line
export const pharmacy: SeedSet = {
  categories: ['Analgesics', 'Antibiotics', 'Vitamins', 'Cold & Flu', 'First Aid', 'Personal Care'],
  products: [
    { name: 'Paracetamol 500mg (100 tabs)', cat: 'Analgesics', price: 1200, cost: 800, reorder: 20, barcode: '6151100100014', generic: 'Paracetamol', mfr: 'Meridale Pharma', expiry: true },
    { name: 'Ibuprofen 400mg (20 tabs)', cat: 'Analgesics', price: 900, cost: 550, reorder: 15, barcode: '6151100100023', generic: 'Ibuprofen', mfr: 'Meridale Pharma', expiry: true },
    { name: 'Amoxicillin 500mg (21 caps)', cat: 'Antibiotics', price: 2400, cost: 1600, reorder: 10, barcode: '6151100100030', generic: 'Amoxicillin', mfr: 'Calder Laboratories', expiry: true },
    { name: 'Azithromycin 500mg (3 tabs)', cat: 'Antibiotics', price: 3200, cost: 2100, reorder: 10, barcode: '6151100100047', generic: 'Azithromycin', mfr: 'Calder Laboratories', expiry: true },
    { name: 'Vitamin C 1000mg (30 tabs)', cat: 'Vitamins', price: 2800, cost: 1800, reorder: 10, barcode: '6151100100054', generic: 'Ascorbic acid', mfr: 'Sunfield Health', expiry: true },
    { name: 'Multivitamin Syrup 200ml', cat: 'Vitamins', price: 2200, cost: 1400, reorder: 10, barcode: '6151100100061', generic: 'Multivitamins', mfr: 'Sunfield Health', expiry: true },
    { name: 'Cough Syrup 100ml', cat: 'Cold & Flu', price: 1500, cost: 950, reorder: 12, barcode: '6151100100078', generic: 'Guaifenesin', mfr: 'Meridale Pharma', expiry: true },
    { name: 'Antihistamine 10mg (10 tabs)', cat: 'Cold & Flu', price: 800, cost: 450, reorder: 15, barcode: '6151100100085', generic: 'Loratadine', mfr: 'Calder Laboratories', expiry: true },
    { name: 'Adhesive Bandages (20)', cat: 'First Aid', price: 600, cost: 350, stock: 80, reorder: 15, barcode: '6151100100092' },
    { name: 'Antiseptic Liquid 250ml', cat: 'First Aid', price: 1800, cost: 1200, stock: 60, reorder: 10, barcode: '6151100100108' },
    { name: 'Digital Thermometer', cat: 'First Aid', price: 4500, cost: 3000, stock: 12, reorder: 3, barcode: '6151100100113' },
    { name: 'Hand Sanitizer 100ml', cat: 'Personal Care', price: 900, cost: 500, stock: 90, reorder: 15, barcode: '6151100100122' },
  ],
  customers: [
    { name: 'Fatima Sani', phone: '08033330001' },
    { name: 'Joseph Nwosu', phone: '08033330002' },
  ],
  suppliers: [
    { name: 'Lifeline Medical Supplies', phone: '08023330001', contact_person: 'Kemi Ojo' },
    { name: 'Northgate Pharma Wholesale', phone: '08023330002', contact_person: 'Ibrahim Musa' },
  ],
};

// biome-ignore format: one record a line
export const warehouse: SeedSet = {
  categories: ['Beverages', 'Dry Goods', 'Cleaning', 'Paper Products'],
  products: [
    { name: 'Bottled Water (carton of 12)', cat: 'Beverages', price: 1500, cost: 1100, stock: 500, reorder: 100, barcode: '7001000000017' },
    { name: 'Cola (carton of 24)', cat: 'Beverages', price: 5200, cost: 4300, stock: 320, reorder: 60, barcode: '7001000000024' },
    { name: 'Rice 50kg bag', cat: 'Dry Goods', price: 78000, cost: 70000, stock: 120, reorder: 30, barcode: '7001000000033' },
    { name: 'Flour 50kg bag', cat: 'Dry Goods', price: 58000, cost: 52000, stock: 90, reorder: 25, barcode: '7001000000048' },
    { name: 'Sugar 50kg bag', cat: 'Dry Goods', price: 72000, cost: 65000, stock: 70, reorder: 20, barcode: '7001000000055' },
    { name: 'Detergent (bale of 20)', cat: 'Cleaning', price: 34000, cost: 29000, stock: 60, reorder: 15, barcode: '7001000000062' },
    { name: 'Bleach 5L (case of 4)', cat: 'Cleaning', price: 12000, cost: 9500, stock: 14, reorder: 20, barcode: '7001000000079' },
    { name: 'Toilet Tissue (bale of 48)', cat: 'Paper Products', price: 9600, cost: 7800, stock: 150, reorder: 30, barcode: '7001000000086' },
    { name: 'Paper Towels (case of 12)', cat: 'Paper Products', price: 8400, cost: 6600, stock: 80, reorder: 20, barcode: '7001000000093' },
  ],
  customers: [
    { name: 'Musa Abdullahi', phone: '08036660001' },
    { name: 'Esther Okon', phone: '08036660002' },
    { name: 'Kofi Mensah', phone: '+447700900104' },
  ],
  suppliers: [
    { name: 'Riverbend Mills', phone: '08026660001', contact_person: 'Chinedu Agu' },
    { name: 'Summit Consumer Goods', phone: '08026660002', contact_person: 'Zainab Ali' },
  ],
};

// biome-ignore format: one record a line
export const fashion: SeedSet = {
  categories: ['Men', 'Women', 'Footwear', 'Accessories'],
  products: [
    { name: "Men's Polo Shirt", cat: 'Men', price: 9500, cost: 5000, stock: 40, reorder: 8, barcode: '8001000000016' },
    { name: "Men's Chinos", cat: 'Men', price: 14000, cost: 8000, stock: 30, reorder: 6, barcode: '8001000000023' },
    { name: 'Summer Dress', cat: 'Women', price: 18000, cost: 9500, stock: 28, reorder: 6, barcode: '8001000000030' },
    { name: 'Denim Jacket', cat: 'Women', price: 24000, cost: 14000, stock: 12, reorder: 4, barcode: '8001000000047' },
    { name: 'Sneakers', cat: 'Footwear', price: 28000, cost: 17000, stock: 24, reorder: 6, barcode: '8001000000054' },
    { name: 'Leather Belt', cat: 'Accessories', price: 6500, cost: 3000, stock: 35, reorder: 8, barcode: '8001000000061' },
    { name: 'Sunglasses', cat: 'Accessories', price: 8000, cost: 3500, stock: 5, reorder: 6, barcode: '8001000000078' },
  ],
  customers: [
    { name: 'Dami Coker', phone: '08039990001' },
    { name: 'Uche Anya', phone: '08039990002' },
  ],
  suppliers: [
    { name: 'Urban Threads Wholesale', phone: '08029990001', contact_person: 'Sade Martins' },
  ],
};

// biome-ignore format: one record a line
export const general: SeedSet = {
  categories: ['Products', 'Services'],
  products: [
    { name: 'Standard Product', cat: 'Products', price: 2500, cost: 1500, stock: 100, reorder: 20, barcode: '5001000000019' },
    { name: 'Premium Product', cat: 'Products', price: 7500, cost: 4500, stock: 50, reorder: 10, barcode: '5001000000026' },
    { name: 'Consultation (hour)', cat: 'Services', price: 15000, cost: 0, type: 'service' },
    { name: 'Delivery Fee', cat: 'Services', price: 1500, cost: 0, type: 'service' },
  ],
  customers: [
    { name: 'Sample Customer', phone: '08030300001' },
  ],
  suppliers: [
    { name: 'Sample Supplier', phone: '08020300001', contact_person: 'Supplier Contact' },
  ],
};
