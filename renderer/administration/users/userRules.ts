import type { FormItemRule } from 'element-plus'
import { t } from '@/base/i18n'
import { validateEmailSuffix } from './validateEmailSuffix'

const required = (message: string, trigger: string | string[] = 'blur') => ({ required: true, message, trigger })

/** A picked day arrives as a change, and need not take the focus away. */
const PICKED = ['blur', 'change']

const ADDRESS: FormItemRule[] = [
  { pattern: /^[\w.-]+@(?:[a-z\d-]+\.)+[a-z]{2,6}$/i, message: t('邮箱格式错误'), trigger: 'blur' },
  { validator: (_rule, address) => validateEmailSuffix(address), message: t('邮箱非企业邮箱'), trigger: 'blur' },
]

/** The rules of the user dialog's fields, in the order of the form. A field that is not shown is not checked. */
export const USER_RULES: Record<string, FormItemRule[]> = {
  name: [required(t('用户名不能为空'))],
  company: [
    required(t('请输入企业名称')),
    { max: 20, message: t('企业名称长度最长为 20 位字符'), trigger: 'blur' },
    { pattern: /^[a-z\u4e00-\u9fa5.()（）-]+$/i, message: t('仅支持输入中英文和符号 .-（）'), trigger: 'blur' },
  ],
  tags: [required(t('请选择用户类别'))],
  'config.sale_email': ADDRESS,
  'config.email': ADDRESS,
  password: [required(t('密码不能为空')), { max: 18, message: t('长度最长为 18 位字符'), trigger: 'blur' }],
  expire: [required(t('到期时间不能为空'), PICKED)],
  'config.file_types': [required(t('比对文档类型不能为空'), 'change')],
  'config.compare_types': [required(t('比对配置不能为空'), 'change')],
  'config.api_token_expire_seconds': [required(t('请选择有效期'))],
  'config.api_token_allow_endpoints': [required(t('请选择开放接口'), 'change')],
  'config.notify_date': [required(t('请选择提醒开始时间'), PICKED)],
}
