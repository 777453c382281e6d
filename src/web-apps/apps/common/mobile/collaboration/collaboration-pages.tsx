import type { ReactNode } from 'react'
import { AllCommentsPage } from '../comments/all-comments-page'
import { SharingSettingsPage } from '../sharing/sharing-settings-page'
import { ReviewChangePage } from '../review/change-navigator'
import { DisplayModePage, ReviewPage } from '../review/review-pages'
import { UsersPage } from './users-page'

/**
 * Pages of the collaboration panel, by path. Pages without a row in `collaborationRows` are opened from another page,
 * or by opening the panel with their path.
 */
export const collaborationPages: Readonly<Record<string, () => ReactNode>> = {
  '/sharing-settings/': () => <SharingSettingsPage />,
  '/users/': () => <UsersPage />,
  '/comments/': () => <AllCommentsPage />,
  '/review/': () => <ReviewPage />,
  '/display-mode/': () => <DisplayModePage />,
  '/review-change/': () => <ReviewChangePage />,
}
