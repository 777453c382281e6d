/** What a plugin is told at its beginning. */
import { millimetresPerPixel } from '../base/constants/units'
import { ClipboardDataType, CopiedData, type CopyCollector } from '../clipboard/clipboard-kinds'
import type { DocumentEditor } from '../editor/document-io/document-editor'
import type { PluginVariation } from './plugin-descriptor'
import type { PluginMessage } from './plugin-message'

/** A command object that runs plugins. */
export interface PluginEditor extends DocumentEditor {
  fillCopyData(collector: CopyCollector, kinds: number): void
  /** What it has kept for the plugin can go. */
  onPluginClosed?(guid: string): void
  /** A plugin of the host hears this event from now on. */
  onPluginEventAttached?(guid: string, eventName: string): void
}

/** Whatever the user does, the document stays as it is. */
export function canOnlyBeRead(editor: PluginEditor): boolean {
  return !editor.permits('edit') && !editor.permits('comment') && !editor.permits('fillForm')
}

export function fillInitAttributes(message: PluginMessage, editor: PluginEditor, language: string): void {
  const { id, name } = editor.user
  const attributes = {
    editorType: editor.kind,
    mmToPx: 1 / millimetresPerPixel,
    restrictions: editor.zyl_getRestrictions(),
    data: message.getAttribute('data') ?? '',
    isViewMode: canOnlyBeRead(editor),
    isMobileMode: true,
    isEmbedMode: false,
    lang: language,
    documentId: editor.documentKey,
    documentTitle: editor.documentTitle,
    documentCallbackUrl: editor.callbackUrl,
    ...(id && { userId: id }),
    ...(name && { userName: name }),
  }
  for (const [attribute, value] of Object.entries(attributes)) message.setAttribute(attribute, value)
}

/** What the variation wants to begin with. */
export function initDataOf({ initDataKind, initData }: PluginVariation, editor: PluginEditor): string {
  if (initDataKind === 'none') return initData
  // Where copying is forbidden, what is selected does not leave the document.
  if (!editor.isCopyingAllowed) return ''
  const copied = new CopiedData()
  editor.fillCopyData(copied, initDataKind === 'text' ? ClipboardDataType.Text : ClipboardDataType.Html)
  return (initDataKind === 'text' ? copied.text : copied.html && withoutClasses(copied.html)) ?? ''
}

const tag = /<[a-z](?:"[^"]*"|'[^']*'|[^"'>])*>/gi
const attributeOrValue = /\sclass="[^"]*"|"[^"]*"|'[^']*'/gi

/** Classes mean something in the engine's own page only. */
export function withoutClasses(html: string): string {
  return html.replace(tag, text => text.replace(attributeOrValue, part => (/^\s/.test(part) ? '' : part)))
}
