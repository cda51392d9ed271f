/** The software kits of other companies that the privacy policy declares. Companies and links are sample data. */
export const KITS = [
  {
    name: '微信支付',
    company: '示例支付公司甲（示例）',
    shared: '设备信息、网络状态、订单编号和金额',
    purpose: '完成支付',
    scene: '您选择微信支付时',
    statement: 'https://example.com/privacy/wechat-pay',
  },
  {
    name: '支付宝',
    company: '示例支付公司乙（示例）',
    shared: '设备信息、网络状态、订单编号和金额',
    purpose: '完成支付',
    scene: '您选择支付宝支付时',
    statement: 'https://example.com/privacy/alipay',
  },
  {
    name: '实时音视频服务',
    company: '示例音视频公司（示例）',
    shared: '设备信息、网络状态、通话中的声音和画面',
    purpose: '提供语音和视频通话',
    scene: '您进入答疑室或通话时',
    statement: 'https://example.com/privacy/calls',
  },
  {
    name: '对象存储服务',
    company: '示例云存储公司（示例）',
    shared: '网络状态、您上传的图片和录音录像',
    purpose: '保存和读取文件',
    scene: '您上传或查看图片、录音和录像时',
    statement: 'https://example.com/privacy/storage',
  },
  {
    name: '消息推送服务',
    company: '示例推送公司（示例）',
    shared: '设备标识、网络状态',
    purpose: '送达答疑通知',
    scene: '有新的派单、回答或消息时',
    statement: 'https://example.com/privacy/push',
  },
];
