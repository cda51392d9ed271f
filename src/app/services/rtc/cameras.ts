async function listCameras(): Promise<MediaDeviceInfo[]> {
  // Over plain http a browser offers no devices at all.
  const devices = (await navigator.mediaDevices?.enumerateDevices()) ?? [];
  return devices.filter(({ kind }) => kind === 'videoinput');
}

/** Until the user has allowed them, a browser lists all cameras as one without an id. */
export async function mayHaveSecondCamera(): Promise<boolean> {
  const cameras = await listCameras();
  return cameras.length > 1 || cameras[0]?.deviceId === '';
}

/** Asks for the rear camera; where cameras face no side, as on a desk, for the second one. */
export async function otherCamera(): Promise<MediaTrackConstraints> {
  const cameras = (await listCameras()) as InputDeviceInfo[];
  const haveSides = cameras.some((camera) => camera.getCapabilities?.().facingMode?.includes('environment'));
  const second = cameras.at(1)?.deviceId;
  return second && !haveSides ? { deviceId: { exact: second } } : { facingMode: 'environment' };
}
