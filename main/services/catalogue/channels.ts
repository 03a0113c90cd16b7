import { after, serve } from '../../ipc/registry.ts';
import {
  deleteBrand,
  deleteCategory,
  deleteUnit,
  listBrands,
  listCategories,
  listUnits,
  saveBrand,
  saveCategory,
  saveUnit,
} from './lists.ts';

export function registerCatalogHandlers(): void {
  serve('categories.list', { permission: 'product.view' }, listCategories);
  serve('categories.save', { permission: 'product.edit' }, after(saveCategory, listCategories));
  serve('categories.delete', { permission: 'product.delete' }, after(deleteCategory, listCategories));

  serve('brands.list', { permission: 'product.view' }, listBrands);
  serve('brands.save', { permission: 'product.edit' }, after(saveBrand, listBrands));
  serve('brands.delete', { permission: 'product.delete' }, after(deleteBrand, listBrands));

  serve('units.list', { permission: 'product.view' }, listUnits);
  serve('units.save', { permission: 'product.edit' }, after(saveUnit, listUnits));
  serve('units.delete', { permission: 'product.delete' }, after(deleteUnit, listUnits));
}
