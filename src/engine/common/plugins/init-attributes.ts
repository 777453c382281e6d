/** Creates the data that a plugin receives when it starts. */
import { millimetresPerPixel } from '../base/constants/units'
import { ClipboardDataType, CopiedData, type CopyCollector } from '../clipboard/clipboard-kinds'
import type { DocumentEditor } from '../editor/document-io/document-editor'
import type { PluginVariation } from './plugin-descriptor'
import type { PluginMessage } from './plugin-message'

/** An editor that can run plugins. */
export interface PluginEditor extends DocumentEditor {
  fillCopyData(collector: CopyCollector, kinds: number): void
  /** Called when a plugin has been closed, so that data kept for it can be removed. */
  onPluginClosed?(guid: string): void
  /** Called when a plugin of the host has started to listen to an event. */
  onPluginEventAttached?(guid: string, eventName: string): void
}

/** Whether the user can't change the document in any way. */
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

/** Returns the initial data that the variation asks for: its own text, or the selection as text or HTML. */
export function initDataOf({ initDataKind, initData }: PluginVariation, editor: PluginEditor): string {
  if (initDataKind === 'none') return initData
  // If copying is forbidden, plugins can't read the selection either.
  if (!editor.isCopyingAllowed) return ''
  const copied = new CopiedData()
  editor.fillCopyData(copied, initDataKind === 'text' ? ClipboardDataType.Text : ClipboardDataType.Html)
  return (initDataKind === 'text' ? copied.text : copied.html && withoutClasses(copied.html)) ?? ''
}

const tag = /<[a-z](?:"[^"]*"|'[^']*'|[^"'>])*>/gi
const attributeOrValue = /\sclass="[^"]*"|"[^"]*"|'[^']*'/gi

/** Removes all `class` attributes, which have a meaning only in the engine's own page. */
export function withoutClasses(html: string): string {
  return html.replace(tag, text => text.replace(attributeOrValue, part => (/^\s/.test(part) ? '' : part)))
}
