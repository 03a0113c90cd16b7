/**
 * Wording for moving a garment on by scanning its work order. The photo and note texts both
 * promise to go with the next scan, so they hold only while that is true.
 */
export const fashionScan = {
  'fashion.scan.work_and_materials': 'Work order and materials',
  'fashion.scan.description': 'Scan a work order to move its garment to the next stage.',
  'fashion.scan.who': 'Who is working',
  'fashion.scan.scan_label': 'Scan or type a work-order code',
  'fashion.scan.code': 'Work-order code',
  'fashion.scan.add_photo': 'Add a progress photo',
  'fashion.scan.photo_ready': 'Photo ready for the next scan',
  'fashion.scan.note_label': 'Note',
  'fashion.scan.note_placeholder': 'Goes with the next scan',
  'fashion.scan.not_moved': 'Not moved',
  'fashion.scan.log': 'Latest scans',
} as const;
