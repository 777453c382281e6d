import type { ReactNode } from 'react'
import { UsersPage } from './users-page'

/**
 * The pages of the panel for working together, by their paths. Those without a row in `collaborationRows` open from another page,
 * or when the panel is opened with their path.
 */
export const collaborationPages: Readonly<Record<string, () => ReactNode>> = {
  '/users/': () => <UsersPage />,
}
