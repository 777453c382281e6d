/** Information about the application, from environment variables of the build. */

/** Maker of the application. The About page leaves out empty fields. */
export interface Maker {
  readonly name: string
  readonly address: string
  /** Web address. */
  readonly www: string
}

const { VITE_MAKER_NAME, VITE_MAKER_ADDRESS, VITE_MAKER_WWW, VITE_BUILD_NUMBER } = import.meta.env

const text = (value: unknown): string => (typeof value === 'string' ? value : '')

export const maker: Maker = {
  name: text(VITE_MAKER_NAME),
  address: text(VITE_MAKER_ADDRESS),
  www: text(VITE_MAKER_WWW),
}

/** Number that distinguishes builds of the same version. */
export const buildNumber = text(VITE_BUILD_NUMBER) || '0'
