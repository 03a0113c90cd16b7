import {
  ArrowLeft,
  ArrowLeftRight,
  ArrowRight,
  ChevronFirst,
  ChevronLast,
  ChevronLeft,
  ChevronRight,
  ChevronsLeft,
  ChevronsRight,
  CornerDownLeft,
  ExternalLink,
  Forward,
  LogIn,
  LogOut,
  type LucideIcon,
  MoveLeft,
  MoveRight,
  PanelLeft,
  PanelLeftClose,
  PanelLeftOpen,
  PanelRight,
  Redo2,
  Reply,
  Send,
  Undo2,
} from 'lucide-react';
import { classes } from '../classes.ts';

export type IconType = LucideIcon;

/** Icons that point along the line of reading, and so turn round where that runs right to left. */
const directional = new Set<IconType>([
  ArrowLeft,
  ArrowLeftRight,
  ArrowRight,
  ChevronFirst,
  ChevronLast,
  ChevronLeft,
  ChevronRight,
  ChevronsLeft,
  ChevronsRight,
  CornerDownLeft,
  ExternalLink,
  Forward,
  LogIn,
  LogOut,
  MoveLeft,
  MoveRight,
  PanelLeft,
  PanelLeftClose,
  PanelLeftOpen,
  PanelRight,
  Redo2,
  Reply,
  Send,
  Undo2,
]);

export type IconProps = { icon: IconType; size?: number | string; className?: string };

/** A decorative icon; what it stands for is said in words beside it. */
export function Icon({ icon: Drawing, size = 'var(--icon)', className }: IconProps) {
  return (
    <Drawing
      aria-hidden
      width={undefined}
      height={undefined}
      style={{ width: size, height: size }}
      strokeWidth={2}
      className={classes(directional.has(Drawing) && 'mirrored', className) || undefined}
    />
  );
}
