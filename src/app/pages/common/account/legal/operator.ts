/** Who runs the app, as both legal documents name them. All of it is sample data until an operator fills it in. */
export const OPERATOR = {
  name: '示例教育科技有限公司（示例）',
  address: '示例省示例市示例路1号（示例）',
  tel: '400-000-0000（示例）',
  email: 'service@example.com（示例）',
  privacyEmail: 'privacy@example.com（示例）',
  officerEmail: 'officer@example.com（示例）',
};
