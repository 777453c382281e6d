import { parseAddress } from '../../../../../engine/common/base/links'
import type { ApplicationServices } from '../services/application-services'
import type { AppOptionsStore } from '../stores/app-options-store'
import { member } from '../utils/read-member'

declare module '../services/contracts' {
  interface NotificationArguments {
    /** Triggered to find out who may open the document. */
    'collaboration:sharing': []
    /** Triggered when the host has told who may open the document now. */
    'collaboration:sharingupdate': [settings: unknown]
  }
}

/**
 * Returns the address of the host's page on which the user decides who may open the document, or undefined if there is
 * none.
 */
export function sharingPageOf({
  sharingSettingsUrl = '',
}: Pick<AppOptionsStore, 'sharingSettingsUrl'>): URL | undefined {
  const address = parseAddress(sharingSettingsUrl)
  return address && /^https?:$/.test(address.protocol) ? address : undefined
}

/** Asks the host who may open the document, and passes its reply on as a notification. Exists as long as the page. */
export class SharingSettingsController {
  constructor({ notifications, gateway, stores }: Pick<ApplicationServices, 'notifications' | 'gateway' | 'stores'>) {
    const request = () => {
      if (stores.storeAppOptions.canRequestSharingSettings) gateway.requestSharingSettings()
    }
    notifications.on('collaboration:sharing', request)
    gateway.on('showSharingSettings', request)
    gateway.on('setSharingSettings', data => {
      if (data) notifications.trigger('collaboration:sharingupdate', member(data, 'sharingSettings'))
    })
  }
}
