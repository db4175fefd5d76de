/**
 * Lets one of our objects stand in for a class of the PDF library. Its declarations brand such classes
 * with private fields, although at run time only their public members are called.
 */
export function asLibraryClass<LibraryClass>(standIn: { [Member in keyof LibraryClass]?: unknown }): LibraryClass {
  return standIn as LibraryClass
}
