import { makeDocx, paragraph, run } from '@tests/fixtures/makeDocx'
import { expect, test } from 'vitest'
import { runsText } from '../OfficeDocument'
import { readWord } from './readWord'

const styles = ['toc 1', 'Contents 1', 'WPSOffice手动目录 1', '目录标题 1']
  .map((name, at) => `<w:style w:type="paragraph" w:styleId="S${at}"><w:name w:val="${name}"/></w:style>`)
  .join('')
const styled = (content: string, style = 0) => paragraph(content, `<w:pStyle w:val="S${style}"/>`)
const link = (text: string) => `<w:hyperlink w:anchor="x">${run(text)}</w:hyperlink>`
const piece = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`
const BEGIN = `${piece('begin')}<w:r><w:instrText>TOC \\o "1-3"</w:instrText></w:r>${piece('separate')}`
const END = piece('end')

test.each([
  {
    name: 'what a field gave, in any style',
    body: [paragraph(BEGIN + run('Rent\t2')), paragraph(run('Term\t3') + END), paragraph('Rent')],
    contents: ['Rent\t2', 'Term\t3'],
  },
  {
    name: 'links without pages',
    body: [paragraph(BEGIN + link('Rent')), paragraph(link('Term') + END), paragraph(link('Rent'))],
    contents: ['Rent', 'Term'],
  },
  {
    name: 'lines in the styles of several programs',
    body: [styled('Rent\t2'), styled('Term\t- 3 -', 1), styled('Notice\t4', 2), styled('Works\t500', 3)],
    contents: ['Rent\t2', 'Term\t- 3 -', 'Notice\t4'],
  },
  {
    name: 'no text behind the end of the field',
    body: [styled(BEGIN + run('Rent\t2')), styled(`${link('Term\t3')}${END}${run('The rent is 500.')}`)],
    contents: ['Rent\t2'],
  },
  {
    name: 'no text that was typed among them',
    body: [styled(BEGIN + run('Rent\t2')), styled('The rent is 500.'), styled(END), styled('The term is 12')],
    contents: ['Rent\t2'],
  },
  {
    name: 'no amount that was typed below them',
    body: [styled(BEGIN + run('Rent\t2')), styled(run('Term\t3') + END), styled('All works\t500')],
    contents: ['Rent\t2', 'Term\t3'],
  },
  { name: 'nothing of a field without an end', body: [paragraph(BEGIN), paragraph('Rent\t500')], contents: [] },
])('the contents of a Word document are $name', ({ body, contents }) => {
  const blocks = readWord(makeDocx(body.join(''), { styles }), 'a.docx').body
  const found = blocks.flatMap((block) =>
    block.kind === 'paragraph' && block.role === 'contents' ? runsText(block.runs) : [],
  )
  expect(found).toEqual(contents)
})
