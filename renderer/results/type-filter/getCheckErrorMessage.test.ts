/*
 * Checks the message built from the finished phases and the reported errors of an analysis.
 */
import { expect, test } from 'vitest'
import { getCheckErrorMessage } from './getCheckErrorMessage'

const BOTH = ['sys_faulty_word', 'llm_faulty_word']

// In the first row the error is not mentioned, because an empty phase list returns before the
// errors are read.
test.each([
  { phases: [], errors: ['大模型超时'], message: '数据获取中' },
  { phases: BOTH, errors: [], message: '' },
  { phases: BOTH, errors: ['大模型处理异常', '错别字处理异常'], message: '数据获取失败' },
  { phases: ['sys_faulty_word'], errors: ['大模型超时'], message: '大模型超时未返回数据，大模型数据获取中' },
  { phases: ['llm_faulty_word'], errors: undefined, message: '错别字数据获取中' },
])('$phases with $errors', ({ phases, errors, message }) => {
  expect(getCheckErrorMessage({ analysis_phases: phases, analysis_errmsgs: errors })).toBe(message)
})
