import { isRecord, member, textMember } from '../base/read-member'

interface PluginButton {
  readonly text: string
  /** Whether the button is also shown in read-only mode. */
  readonly isViewer: boolean
}

/** Initial data of a plugin: the selection as text or HTML, or its own `initData` for "none". */
type InitDataKind = 'none' | 'text' | 'html'

/** Size of plugins that don't set one, in layout pixels. */
const usualSize = [320, 240] as const

/** One of the ways in which a plugin can run, as described by its host. */
export class PluginVariation {
  private readonly description: unknown

  constructor(description: unknown) {
    this.description = description
  }

  get isSystem(): boolean {
    return member(this.description, 'type') === 'system'
  }

  /** Whether the plugin also runs in read-only documents. */
  get isViewer(): boolean {
    return member(this.description, 'isViewer') === true
  }

  /** The kind of data that the plugin receives when it starts. */
  get initDataKind(): InitDataKind {
    const kind = member(this.description, 'initDataType')
    return kind === 'text' || kind === 'html' ? kind : 'none'
  }

  get initData(): string {
    return textMember(this.description, 'initData') ?? ''
  }

  /** Names of the events that the plugin listens to from the start. */
  get events(): readonly string[] {
    return listMember(this.description, 'events')?.filter(name => typeof name === 'string') ?? []
  }

  /** Whether the plugin runs in editors of this kind. Without a list of kinds, it runs in all. */
  supports(kind: string): boolean {
    return listMember(this.description, 'EditorsSupport')?.includes(kind) ?? true
  }

  /** Whether the plugin is shown in a dialog. */
  get_Visual(): boolean {
    return member(this.description, 'visual') === true
  }

  /** Returns the address of the plugin's page relative to its base URL, or "" for plugins without a page. */
  get_Url(): string {
    return textMember(this.description, 'url') ?? ''
  }

  /** Whether the plugin has its own buttons instead of those of the dialog. */
  get_CustomWindow(): boolean {
    return member(this.description, 'customWindow') === true
  }

  get_Buttons(): readonly PluginButton[] {
    return (listMember(this.description, 'buttons') ?? []).filter(isRecord).map(button => ({
      text: textMember(button, 'text') ?? '',
      isViewer: button['isViewer'] !== false,
    }))
  }

  /** Returns the size of the dialog in layout pixels. */
  get_Size(): readonly [width: number, height: number] {
    const [width, height] = listMember(this.description, 'size') ?? []
    return isLength(width) && isLength(height) ? [width, height] : usualSize
  }
}

/** A plugin as described by its host. The user interface calls it `CPlugin`. */
export class PluginDescriptor {
  readonly guid: string
  readonly name: string
  readonly version: string
  /** Whether the plugin is part of the host's page and communicates through it. */
  readonly isConnector: boolean
  /** Whether the host may start the plugin together with the document. */
  readonly canAutostart: boolean
  private readonly baseUrl: string
  private readonly variations: readonly PluginVariation[]

  private constructor(guid: string, description: unknown) {
    this.guid = guid
    this.name = textMember(description, 'name') ?? ''
    const version = member(description, 'version')
    this.version = typeof version === 'number' ? String(version) : (textMember(description, 'version') ?? '')
    this.isConnector = member(description, 'isConnector') === true
    this.canAutostart = member(description, 'autostart') === true
    this.baseUrl = textMember(description, 'baseUrl') ?? ''
    const variations = listMember(description, 'variations') ?? []
    this.variations = variations.filter(isRecord).map(variation => new PluginVariation(variation))
  }

  /**
   * Reads a description, which is not validated yet. Invalid members are ignored. Returns undefined if there is no
   * guid.
   */
  static deserialize(description: unknown): PluginDescriptor | undefined {
    const guid = textMember(description, 'guid')
    return guid ? new PluginDescriptor(guid, description) : undefined
  }

  /** Whether the plugin starts by itself and isn't shown in lists. */
  get isSystem(): boolean {
    return this.variations[0]?.isSystem ?? false
  }

  isNewerThan({ version }: PluginDescriptor): boolean {
    const [parts, otherParts] = [this.version, version].map(text =>
      text.split('.').map(part => Number.parseInt(part, 10) || 0),
    )
    for (let index = 0; index < Math.max(parts!.length, otherParts!.length); index++) {
      const difference = (parts![index] ?? 0) - (otherParts![index] ?? 0)
      if (difference !== 0) return difference > 0
    }
    return false
  }

  get_Variations(): readonly PluginVariation[] {
    return this.variations
  }

  get_BaseUrl(): string {
    return this.baseUrl
  }
}

function listMember(value: unknown, name: string): readonly unknown[] | undefined {
  const list = member(value, name)
  return Array.isArray(list) ? list : undefined
}

export function isLength(value: unknown): value is number {
  return typeof value === 'number' && value > 0 && value < Infinity
}
