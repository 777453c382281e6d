/** What whoever builds the application says of it, in variables of the build's environment. */

/** Who makes it. The About page leaves out what is empty. */
export interface Maker {
  readonly name: string
  readonly address: string
  /** On the web. */
  readonly www: string
}

const { VITE_MAKER_NAME, VITE_MAKER_ADDRESS, VITE_MAKER_WWW, VITE_BUILD_NUMBER } = import.meta.env

const text = (value: unknown): string => (typeof value === 'string' ? value : '')

export const maker: Maker = {
  name: text(VITE_MAKER_NAME),
  address: text(VITE_MAKER_ADDRESS),
  www: text(VITE_MAKER_WWW),
}

/** Tells builds of one version apart. */
export const buildNumber = text(VITE_BUILD_NUMBER) || '0'
