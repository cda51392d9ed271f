/** The code with which a request for camera and microphone is refused, and what the user then reads. */
export const PERMISSION_REFUSED = -1;
export const PERMISSION_REFUSED_TEXT = '请设置摄像头及麦克风权限后重试';
