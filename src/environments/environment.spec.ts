import { expect, it } from 'vitest';
import { settingsOf } from './environment';

const { hostname, port } = location;

it.each([
  ['the local server', {}, { pushHost: hostname, pushPort: (Number(port) || 80) + 2, pushProtocol: 'ws' }],
  ['a host of the build', { pushHost: 'push.example.com' }, { pushPort: 61615, pushProtocol: 'wss' }],
  ['a host and its port', { pushHost: 'push.example.com', pushPort: 443 }, { pushPort: 443, pushProtocol: 'wss' }],
])('finds the pushes at %s', (_, build, settings) => {
  expect(settingsOf(build)).toMatchObject({ ...build, ...settings });
});
