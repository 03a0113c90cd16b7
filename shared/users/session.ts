/** The signed-in person, as every service and screen knows them. */
export type SessionUser = {
  id: number;
  username: string;
  full_name: string;
  roles: string[];
  /** What the business calls them, in the same order. */
  role_names: string[];
  /** Codes exactly as granted, "*" and "sale.*" included: ask `hasPermission`, not this list. */
  permissions: string[];
  is_super_admin: boolean;
  branch_ids: number[];
  branch_id: number | null;
  avatar_path: string | null;
  language: string | null;
  /** Only where the current branch has two or more selling outlets. */
  outlet_id?: number | null;
  outlets?: SessionOutlet[];
};

export type SessionOutlet = { id: number; name: string };
