/** Names and addresses that an app can change. */
export const hostSettings = {
  /** Script of the usage statistics service. It must have an https address; otherwise nothing is reported. */
  analyticsScript: '',
  /** Names of the page parameters with the key of the usage statistics service. */
  analyticsKeyParameters: { ios: 'siteKeyIos', others: 'siteKey' },
  /** Folder of the fonts and interface texts if the app names none. */
  resourceFolder: '/assets',
}
