/**
 * Where this thread finds fonts; a module reads them when it gets its first document. The engine worker
 * fills them in. The page thread leaves them empty: it only checks files, and would freeze while a font loads.
 */
export const fontSettings = { systemFontListURL: '', fontHostServer: '', defaultFontServer: '' }
