import { range } from 'lodash-es'
import { t } from '@/base/i18n'

/** The text for each error type that the server can name. */
export const errorMessageMap: Readonly<Record<number | string, string | undefined>> = {
  2: t('没有访问权限'),
  3: t('操作频繁'),
  4: t('网络错误'),
  100: t('用户未登录'),
  101: t('用户不存在'),
  102: t('用户已到期'),
  103: t('用户名或密码错误'),
  104: t('登录失败'),
  105: t('获取微信用户信息失败'),
  106: t('微信用户状态异常'),
  107: t('用户已禁用'),
  108: t('用户权限不符合要求'),
  210: t('参数错误'),
  211: t('下载失败'),
  212: t('资源状态不正确'),
  213: t('资源属性不正确'),
  300: t('上传文件不能为空'),
  301: t('上传文件格式不正确'),
  302: t('上传文件大小超过限制'),
  303: t('上传文件数量超过限制'),
  304: t('上传文件已损坏'),
  305: t('文件不存在'),
  306: t('导出文件失败'),
  307: t('文件页数超过限制'),
  308: t('文件页面尺寸超出支持范围'),
  309: t('下载批注文件失败'),
  310: t('用户文件数量已达上限'),
  311: t('用户文件已存在'),
  312: t('存在重复文件'),
  400: t('比对任务不存在'),
  401: t('比对结果不可用'),
  402: t('比对任务已删除'),
  403: t('比对任务删除失败'),
  404: t('比对任务重新解析失败'),
  405: t('比对回调错误'),
  406: t('比对超时'),
  407: t('比对结果导出文件未准备好，请稍后再试'),
  408: t('比对上下文数据未准备好'),
  500: t('查重任务不存在'),
  501: t('查重任务已创建'),
  506: t('请重新解析'),
  700: t('分享密码错误'),
  701: t('分享链接不存在'),
  702: t('分享链接已失效'),
  703: t('不能分享文件夹中的子任务'),
  900: t('Access Token 无效'),
  901: t('Access Token 已过期'),
  902: t('Access Token 格式错误'),
  903: t('Access Token 权限不足'),
  904: t('Access Token 缺失'),
  905: t('Refresh Token 无效'),
  906: t('Refresh Token 无效'),
  907: t('Refresh Token 无效'),
  911: t('CSRF Token 无效'),
  10004: t('请求错别字/格式检查服务失败'),
  10005: t('错别字/格式检查服务异常'),
  10006: t('错别字/格式检查服务异常'),
  10007: t('加解密服务不可用'),
}

export const NOT_SIGNED_IN_ERROR_TYPE = 100
export const NO_RESULT_ERROR_TYPE = 401
/** The sender has no session, no valid token, no account that may be used, or not the right. */
export const REFUSED_SENDER_ERROR_TYPES: readonly unknown[] = [2, ...range(100, 109), ...range(900, 905)]
/** There is no such share, or no longer. */
export const ENDED_SHARE_ERROR_TYPES: readonly unknown[] = [701, 702]
export const INVALID_CSRF_TOKEN_ERROR_TYPE = 911

/** A 401 of these types leaves the user on the page: signing in again would not renew an expired account. */
export const NotRedirectErrorTypes: readonly unknown[] = [102]
