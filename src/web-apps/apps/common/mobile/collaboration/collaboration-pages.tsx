import type { ReactNode } from 'react'
import { AllCommentsPage } from '../comments/all-comments-page'
import { SharingSettingsPage } from '../sharing/sharing-settings-page'
import { ReviewChangePage } from '../review/change-navigator'
import { DisplayModePage, ReviewPage } from '../review/review-pages'
import { UsersPage } from './users-page'

/**
 * The pages of the panel for working together, by their paths. Those without a row in `collaborationRows` open from another page,
 * or when the panel is opened with their path.
 */
export const collaborationPages: Readonly<Record<string, () => ReactNode>> = {
  '/sharing-settings/': () => <SharingSettingsPage />,
  '/users/': () => <UsersPage />,
  '/comments/': () => <AllCommentsPage />,
  '/review/': () => <ReviewPage />,
  '/display-mode/': () => <DisplayModePage />,
  '/review-change/': () => <ReviewChangePage />,
}
