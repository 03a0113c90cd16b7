export const PROJECT_STATUSES = ['planning', 'active', 'on_hold', 'completed', 'cancelled'] as const;

/** In the order of the task board's columns. */
export const PROJECT_TASK_STATUSES = ['todo', 'in_progress', 'review', 'done'] as const;

export type ProjectStatus = (typeof PROJECT_STATUSES)[number];
export type ProjectTaskStatus = (typeof PROJECT_TASK_STATUSES)[number];

export const PROJECT_LINK_KINDS = ['sale', 'invoice', 'expense'] as const;

export type ProjectLinkKind = (typeof PROJECT_LINK_KINDS)[number];

/** One time log holds at most a day. */
export const MAX_LOG_MINUTES = 1440;
