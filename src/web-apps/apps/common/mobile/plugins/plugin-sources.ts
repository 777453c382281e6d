/** Functions that read descriptions of plugins, which come from hosts and servers as unchecked JSON. */
import { platform } from '../../../../../engine/common/base/platform'
import { isRecord, member, textMember } from '../utils/read-member'

type JsonObject = Readonly<Record<string, unknown>>

/** Description of a plugin. Apart from these fields, it is unchecked. */
export interface PluginDescription extends JsonObject {
  readonly baseUrl: string
  readonly variations: readonly JsonObject[]
}

const DESCRIPTION_FILE = 'config.json'

/** Loads all descriptions at the same time. Those that fail are left out, and the others keep their order. */
export async function loadDescriptions(addresses: unknown): Promise<readonly PluginDescription[]> {
  if (!Array.isArray(addresses)) return []
  const texts = addresses.filter(address => typeof address === 'string')
  const loaded = await Promise.all(
    texts.map(async address => {
      try {
        const description: unknown = JSON.parse(await platform.fetchText(address))
        return readDescription(description, address.slice(0, Math.max(address.lastIndexOf(DESCRIPTION_FILE), 0)))
      } catch {
        return undefined
      }
    }),
  )
  return loaded.filter(description => description !== undefined)
}

/** Returns the description of a plugin, or undefined if the value isn't one. */
export function readDescription(description: unknown, baseUrl?: string): PluginDescription | undefined {
  const variations = member(description, 'variations')
  if (!isRecord(description) || !Array.isArray(variations)) return undefined
  const address = baseUrl ?? textMember(description, 'baseUrl') ?? ''
  return { ...description, baseUrl: address, variations: variations.filter(isRecord) }
}

interface Interface {
  /** Language tag, such as "en" or "de-CH". */
  readonly language: string | undefined
  readonly mayEdit: boolean
}

/**
 * Returns a description with the texts of the interface's language, and with the buttons that the user sees marked as
 * visible.
 */
export function localise(description: PluginDescription, { language = '', mayEdit }: Interface): PluginDescription {
  const primary = language.split(/[-_]/)[0] || 'en'
  const textOf = (holder: JsonObject, name: string, locales: string): string =>
    textMember(holder, locales, primary) || textMember(holder, locales, 'en') || textMember(holder, name) || ''
  const variations = description.variations.map(variation => {
    const { buttons } = variation
    return {
      ...variation,
      description: textOf(variation, 'description', 'descriptionLocale'),
      ...(Array.isArray(buttons) && {
        buttons: buttons.filter(isRecord).map(button => ({
          ...button,
          text: textOf(button, 'text', 'textLocale'),
          visible: mayEdit || button['isViewer'] !== false,
        })),
      }),
    }
  })
  return { ...description, variations }
}
