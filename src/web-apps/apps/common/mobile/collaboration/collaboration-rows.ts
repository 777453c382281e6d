import type { Stores } from '../services/application-services'
import { sharingPageOf } from '../sharing/sharing-settings-controller'

interface CollaborationRow {
  /** Key of the row's text in the section "Common.Collaboration". */
  readonly text: string
  readonly icon: string
  readonly isShown: (stores: Stores) => boolean
}

/** Rows of the collaboration panel, by the paths of the pages that they open. */
export const collaborationRows: Readonly<Record<string, CollaborationRow>> = {
  '/sharing-settings/': {
    text: 'textSharingSettings',
    icon: 'sharing',
    isShown: ({ storeAppOptions: options }) => !options.isForm && sharingPageOf(options) !== undefined,
  },
  '/users/': { text: 'textUsers', icon: 'users', isShown: ({ users }) => users.editUsers.length > 0 },
  '/comments/': {
    text: 'textComments',
    icon: 'comments',
    isShown: ({ storeAppOptions }) => storeAppOptions.canViewComments,
  },
  '/review/': {
    text: 'textReview',
    icon: 'review',
    isShown: ({ storeAppOptions: { canReview, canViewReview, isViewer } }) =>
      globalThis.editorType === 'de' && (canReview || canViewReview) && !isViewer,
  },
}

/** Whether the panel needs a button. It doesn't if the list of users is its only row and the user is alone. */
export function hasCollaboration(stores: Stores): boolean {
  const isAlone = stores.users.editUsers.length < 2
  return Object.entries(collaborationRows).some(
    ([path, row]) => row.isShown(stores) && !(isAlone && path === '/users/'),
  )
}
