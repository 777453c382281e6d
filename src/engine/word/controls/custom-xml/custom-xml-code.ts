/** What a document with XML data needs, and no other. */
export { CCustomXmlManager } from './custom-xml-manager'
export { CCustomXmlPart } from './custom-xml-part'
export { CCustomXmlSchemaList } from './xml-namespaces'
