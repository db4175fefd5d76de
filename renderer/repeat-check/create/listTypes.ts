/** ".pdf,.docx" as a hint writes it: "pdf、docx". */
export function listTypes(accepts: string): string {
  return accepts
    .split(',')
    .map((type) => type.replace('.', ''))
    .join('、')
}
