/** The channel of the call test page. The local server lets every logged-in user into it. */
export const TEST_CHANNEL = 'Btest';
