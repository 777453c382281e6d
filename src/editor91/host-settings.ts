/** Names and addresses that an app may set for itself. */
export const hostSettings = {
  /** Script of the usage statistics service. Only an https address is used; without one nothing is reported. */
  analyticsScript: '',
  /** The page parameters that carry the service's key. */
  analyticsKeyParameters: { ios: 'siteKeyIos', others: 'siteKey' },
  /** Holds the fonts and interface texts of an app that names no folder. */
  resourceFolder: '/assets',
}
